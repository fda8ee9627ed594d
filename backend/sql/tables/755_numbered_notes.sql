alter table private.merge_rules
  drop constraint merge_rules_rule_check,
  add constraint merge_rules_rule_check
    check (rule in ('STATUS', 'NUMBER', 'FIRST', 'LATEST', 'LARGEST', 'TOTAL', 'STOCK', 'SALES'));
