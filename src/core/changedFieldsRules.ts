/** An optional field that is there but undefined was emptied by the person, and is removed. */
export type Clearable<Fields> = {
  [Name in keyof Fields]: undefined extends Fields[Name] ? Fields[Name] | undefined : Fields[Name];
};

/** Fields that make sense only together. */
type FieldGroups<Fields> = readonly (readonly (keyof Fields)[])[];

/**
 * What a person changed while the form was open: only that is saved, for another device may have changed the rest
 * meanwhile. Both are what the form gives to be saved, when it was opened and now. When one field of a group changed,
 * all of them are given.
 */
export function changedFields<Fields extends object>(
  opened: Fields,
  now: Fields,
  groups: FieldGroups<Fields> = [],
): Partial<Fields> {
  const names = [...new Set([...Object.keys(opened), ...Object.keys(now)])] as (keyof Fields)[];
  const hasChanged = (name: keyof Fields) =>
    JSON.stringify(opened[name]) !== JSON.stringify(now[name]);
  const changed = names.flatMap((name) => {
    if (!hasChanged(name)) return [];
    return groups.find((group) => group.includes(name)) ?? [name];
  });
  return Object.fromEntries(changed.map((name) => [name, now[name]])) as Partial<Fields>;
}

/** What a form would hold if it were opened now, with what was changed in it since it was. */
export const withOwnChanges = <Fields extends object>(
  opened: Fields,
  now: Fields,
  stored: Fields,
  groups?: FieldGroups<Fields>,
): Fields => ({ ...stored, ...changedFields(opened, now, groups) });

export function withoutEmptied<Fields extends object>(fields: Clearable<Fields>): Fields {
  const filled = Object.entries(fields).filter(([, value]) => value !== undefined);
  return Object.fromEntries(filled) as Fields;
}
