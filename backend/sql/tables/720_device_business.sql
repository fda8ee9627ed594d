-- A device that is moved to another business keeps nothing of the former one.
alter type private.device_status add attribute business_id text;
