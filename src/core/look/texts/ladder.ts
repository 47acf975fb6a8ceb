export const ladder = {
  'ladder.kicker': 'How it works',
  'ladder.title': 'From a big goal to today',
  'ladder.plan': 'Plan',
  'ladder.vision': 'Team goal',
  'ladder.week': 'This week',
  'ladder.today': 'Today',
  'ladder.plan.about':
    'A goal with an end date: 30, 60 or 90 days of small steps. Big goals shared with people are Team goals.',
  'ladder.vision.about': 'A big goal, alone or together, split into tasks. A goal with an end date is a Plan.',
  'ladder.week.about': "A few steps for this week, picked on the plan's or team goal's own page.",
  'ladder.today.about': 'One of those steps waits on Today. Tick it there and it counts.',
  'ladder.goVisions': 'Go to Team goals',
  'ladder.goPlans': 'Go to Plans',
  'ladder.goToday': 'Go to Today',
}
