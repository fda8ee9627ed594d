alter table private.settings add column test_email_domain text;
