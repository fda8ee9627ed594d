create type private.pushed_row as (
  tenant_id text,
  entity text,
  id text,
  data jsonb,
  -- The version that the change is based on, if the device knows one.
  base_updated_at timestamptz,
  -- {"currentStock": difference, "op_id": text}
  stock_deltas jsonb,
  deleted boolean,
  -- The two that no device sends: who pushes, and the time that its change gets.
  sender text,
  pushed_at timestamptz
);

create type private.push_answer as (
  tenant_id text,
  entity text,
  id text,
  -- The version that counts from now on. A refusal without it leaves the device's record waiting.
  data jsonb,
  updated_at timestamptz,
  deleted_at timestamptz,
  rejected boolean,
  reason text,
  error text
);
