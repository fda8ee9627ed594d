-- Accounts and sign-ins of a server that runs without a hosted instance.
create schema auth;
revoke all on schema auth from public;

create table auth.users (
  id text primary key,
  email text not null unique check (email = lower(email)),
  -- Null while the account has no password: invited, or known only through Google.
  password_hash text,
  confirmed_at timestamptz,
  provider text not null default 'email' check (provider in ('email', 'google')),
  metadata jsonb not null default '{}',
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table auth.sessions (
  id text primary key,
  user_id text not null references auth.users (id) on delete cascade,
  -- How the person proved who he is: password, otp (a code or link by e-mail) or oauth.
  method text not null,
  -- Which refresh token is the valid one; it rises with every refresh.
  generation integer not null default 1,
  created_at timestamptz not null default now(),
  used_at timestamptz not null default now()
);
create index sessions_user on auth.sessions (user_id);

-- Codes and links that went out by e-mail.
create table auth.codes (
  digest text primary key,
  email text not null,
  kind text not null check (kind in ('signup', 'email', 'recovery', 'invite')),
  -- A sign-up's password counts only once its own code came back, so nobody can slip his own in.
  password_hash text,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null
);
create index codes_email on auth.codes (email, kind);
