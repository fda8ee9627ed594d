-- "waits" names the fields whose change stays with the device until an administrator is signed in there.
alter type private.push_answer add attribute waits text[];
