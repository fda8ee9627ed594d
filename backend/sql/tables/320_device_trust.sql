create type private.trust_status as (status text);
