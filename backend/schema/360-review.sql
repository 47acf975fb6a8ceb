-- The weekly review: what somebody answered about a week, once for each.

select amend('weekly_reviews', 'when it was changed',
  'alter table weekly_reviews add updated_at timestamptz not null default now()');
create table if not exists weekly_reviews (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  -- A Monday.
  week_start day not null check (extract(isodow from week_start) = 1),
  -- The day on which it was first saved: there it stands in the journal.
  local_date day not null,
  plan_choices jsonb not null default '[]' check (jsonb_typeof(plan_choices) = 'array' and octet_length(plan_choices::text) <= 100000),
  focus_plan_id uuid references plans on delete set null,
  focus_if_then text check (char_length(focus_if_then) <= 200),
  note text check (char_length(note) <= 1000),
  updated_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  unique (user_id, week_start)
);
create index if not exists weekly_reviews_focus on weekly_reviews (focus_plan_id);
select own_rows('weekly_reviews', '{updated_at}');
select keep_updated_at('weekly_reviews');

/*
 * A plan that its person has left, or that is gone, is no focus any more: that mustn't keep the rest from being saved. A
 * review that is corrected the next morning stays on the evening of its first words.
 */
create or replace function keep_review_sound() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if tg_op = 'UPDATE' then new.local_date := old.local_date; end if;
  if auth.uid() is not null and not exists (select from private.my_plans() id where id = new.focus_plan_id) then
    new.focus_plan_id := null;
  end if;
  return new;
end $$;
create or replace trigger keep_review_sound before insert or update on weekly_reviews
  for each row execute function keep_review_sound();
