-- A phone that another waiter gets reads its store again, as he may see it.
alter type private.device_status add attribute waiter_user_id text;
