/** How the catalogue's exercises are done, by their ids in the library. */
export const CATALOGUE_STEPS: Record<string, string[]> = {
  Ab_Roller: [
    'Kneel with the wheel under your shoulders and your arms straight.',
    'Tighten your stomach and roll forward as far as your back stays flat.',
    'Pull the wheel back with your stomach, not with your hips.',
  ],
  Air_Bike: [
    'Lie on your back with your hands beside your head and your knees above your hips.',
    'Turn your left elbow towards your right knee while the left leg stretches out.',
    'Change sides without a stop, as if you rode a bicycle.',
  ],
  Arnold_Dumbbell_Press: [
    'Sit upright with the dumbbells in front of your shoulders, palms towards you.',
    'Press up and turn your palms forward on the way.',
    'Lower them the same way, until your palms face you again.',
  ],
  'Barbell_Bench_Press_-_Medium_Grip': [
    'Lie with your eyes under the bar and your feet flat on the floor. Grip it a little wider than your shoulders.',
    'Draw your shoulder blades together and lift the bar off the rack.',
    'Lower it to the middle of your chest, with your elbows slightly tucked in.',
    'Press it up until your arms are straight. Have somebody beside you when it is heavy.',
  ],
  Barbell_Curl: [
    'Stand with the bar in front of your thighs, palms forward, hands as wide as your shoulders.',
    'Curl the bar up while your elbows stay at your sides.',
    'Lower it slowly until your arms are nearly straight.',
  ],
  Barbell_Deadlift: [
    'Stand with the bar over the middle of your feet and grip it just outside your legs.',
    'Lower your hips, lift your chest and make your back flat.',
    'Push the floor away and keep the bar close to your legs until you stand tall.',
    'Push your hips back and let the bar down the same way.',
  ],
  Barbell_Hip_Thrust: [
    'Sit with your shoulder blades against a bench and the padded bar across your hips.',
    'Put your feet flat on the floor, so near that your shins stand upright at the top.',
    'Lift your hips until you are level from shoulders to knees, and hold for a moment.',
    'Lower your hips without sitting down.',
  ],
  'Barbell_Incline_Bench_Press_-_Medium_Grip': [
    'Lie on a bench set to about 30 degrees and grip the bar a little wider than your shoulders.',
    'Lower it to the upper part of your chest, with your elbows slightly tucked in.',
    'Press it up until your arms are straight. Have somebody beside you when it is heavy.',
  ],
  Barbell_Shrug: [
    'Stand tall with the bar in front of your thighs and your arms straight.',
    'Lift your shoulders straight up towards your ears, without rolling them.',
    'Hold for a moment and let them down slowly.',
  ],
  Barbell_Squat: [
    "Set the rack's safety bars a little below where the bar will come at its lowest.",
    'Stand under the bar so that it lies on your upper back, not on your neck, and step back from the rack.',
    'Put your feet as wide as your shoulders, toes a little outwards, and take a deep breath.',
    'Sit down between your hips until your thighs are about level, with your knees in line with your toes.',
    'Push up through your whole feet and keep your chest high.',
  ],
  Bench_Dips: [
    'Sit on the edge of a bench with your hands beside your hips, and walk your feet forward.',
    'Slide off the edge and bend your elbows until your upper arms are about level, and no lower.',
    'Press up until your arms are straight. Bent knees make it easier.',
  ],
  Bent_Over_Barbell_Row: [
    'Hold the bar with your palms down and bend forward from your hips, with a flat back.',
    'Pull the bar to your lower ribs and your elbows past your sides.',
    'Lower it until your arms are straight, without lifting your chest.',
  ],
  Bodyweight_Squat: [
    'Stand with your feet as wide as your shoulders and your arms in front of you.',
    'Sit back and down as if onto a chair, with your heels on the floor.',
    'Stand up again and tighten your buttocks at the top.',
  ],
  Bodyweight_Walking_Lunge: [
    'Stand tall with your hands at your hips.',
    'Take a long step forward and lower your back knee until it nearly touches the floor.',
    'Push through the front heel and bring the back foot forward into the next step.',
  ],
  Butt_Lift_Bridge: [
    'Lie on your back with your knees bent and your feet flat on the floor.',
    'Push through your heels and lift your hips until you are straight from shoulders to knees.',
    'Tighten your buttocks for a moment and lower yourself slowly.',
  ],
  Butterfly: [
    'Set the seat so that the handles are as high as your chest, and lean your back against the pad.',
    'Bring the handles together in front of you with your elbows slightly bent.',
    'Let them go back slowly until you feel your chest stretch.',
  ],
  Cable_Crossover: [
    'Set both pulleys high, take a handle in each hand and step forward between them.',
    'Lean forward a little and bring your hands together in a wide arc, with your elbows slightly bent.',
    'Let your arms open slowly until your chest stretches.',
  ],
  Cable_Crunch: [
    'Kneel in front of a high pulley and hold the rope beside your head.',
    'Keep your hips still and curl your chest down towards your knees.',
    'Come up slowly until your back is straight.',
  ],
  Cable_Seated_Lateral_Raise: [
    'Sit at the end of a bench between two low pulleys and take each handle with the opposite hand.',
    'Bend forward with a flat back and lift your arms to the side up to shoulder height, with your elbows slightly bent.',
    'Lower them slowly. With one pulley, stand beside it and use the far hand.',
  ],
  'Chin-Up': [
    'Hang from the bar with your palms towards you, hands as wide as your shoulders.',
    'Draw your shoulders down and pull until your chin is over the bar.',
    'Let yourself down slowly until your arms are straight.',
  ],
  Clean_and_Press: [
    'Stand over the bar with a flat back and grip it just outside your legs.',
    'Stand up fast, pull the bar close along your body and catch it on your shoulders.',
    'Stand tall, then press it overhead until your arms are straight.',
    'Bring it back to your shoulders, then to the floor with a flat back.',
  ],
  'Close-Grip_Barbell_Bench_Press': [
    'Lie on the bench and grip the bar about as wide as your shoulders.',
    'Lower it to your lower chest while your elbows stay close to your sides.',
    'Press it up until your arms are straight. Have somebody beside you when it is heavy.',
  ],
  Concentration_Curls: [
    'Sit with your legs apart and rest your upper arm against the inside of your thigh.',
    'Curl the dumbbell up towards your shoulder.',
    'Lower it slowly until your arm is nearly straight, and change sides after the set.',
  ],
  Crunches: [
    'Lie on your back with your knees bent and your hands beside your head.',
    'Curl your shoulders off the floor while your lower back stays down.',
    'Lower them slowly. Your hands never pull at your neck.',
  ],
  Dead_Bug: [
    'Lie on your back with your arms straight up and your knees bent above your hips.',
    'Press your lower back into the floor.',
    'Lower one arm behind you and the opposite leg in front, as far as your back stays down.',
    'Come back and change sides.',
  ],
  Decline_Barbell_Bench_Press: [
    'Hook your feet under the pads of a declined bench and lie down.',
    'Grip the bar a little wider than your shoulders and lower it to your lower chest.',
    'Press it up until your arms are straight. Have somebody hand you the bar.',
  ],
  'Dips_-_Chest_Version': [
    'Hold yourself up between the bars with straight arms and lean forward a little.',
    'Bend your elbows and go down until your upper arms are about level.',
    'Press up until your arms are straight.',
  ],
  Dumbbell_Bench_Press: [
    'Lie on the bench with a dumbbell in each hand beside your chest.',
    'Press both up until they nearly meet above your shoulders.',
    'Lower them slowly until your elbows are about level with the bench.',
  ],
  Dumbbell_Bicep_Curl: [
    'Stand with a dumbbell in each hand, palms forward.',
    'Curl both up while your elbows stay at your sides.',
    'Lower them slowly until your arms are nearly straight.',
  ],
  Dumbbell_Flyes: [
    'Lie on the bench with the dumbbells above your chest, palms towards each other.',
    'Open your arms in a wide arc, with your elbows slightly bent, until your chest stretches.',
    'Bring them together along the same arc.',
  ],
  Dumbbell_Shoulder_Press: [
    'Sit upright with the dumbbells at your shoulders, palms forward.',
    'Press both up until your arms are straight, without leaning back.',
    'Lower them slowly to your shoulders.',
  ],
  Dumbbell_Step_Ups: [
    'Stand in front of a box of about knee height with a dumbbell in each hand.',
    'Put one whole foot on it and push through that heel until you stand on top.',
    'Step down slowly with the other foot first. Change legs after the set.',
  ],
  'EZ-Bar_Skullcrusher': [
    'Lie on the bench and hold the bar above your shoulders with straight arms.',
    'Bend only your elbows and lower the bar slowly until it is just above your forehead.',
    'Stretch your arms again while your elbows stay where they are.',
  ],
  Face_Pull: [
    'Set the pulley as high as your face and hold the rope with both hands.',
    'Step back and pull the rope towards your face, with your elbows high and wide.',
    'Let it go forward slowly until your arms are straight.',
  ],
  Flat_Bench_Lying_Leg_Raise: [
    'Lie on a bench or the floor with straight legs, and hold on to the bench beside your hips.',
    'Lift your legs until they point up, with your lower back pressed down.',
    'Lower them slowly and stop before your back arches.',
  ],
  Front_Barbell_Squat: [
    'Let the bar lie on the front of your shoulders, with your elbows high and your fingers under it.',
    'Step back, with the safety bars below you, and put your feet as wide as your shoulders.',
    'Sit straight down, with your chest up, until your thighs are about level.',
    'Stand up and keep your elbows high.',
  ],
  Front_Box_Jump: [
    'Stand a short step in front of a steady box with your feet as wide as your hips.',
    'Swing your arms, bend your knees and jump up.',
    'Land softly with both whole feet on the box, and stand up.',
    'Step down, one foot after the other.',
  ],
  Front_Dumbbell_Raise: [
    'Stand with the dumbbells in front of your thighs, palms towards you.',
    'Lift them forward to shoulder height with nearly straight arms.',
    'Lower them slowly, without swinging.',
  ],
  Goblet_Squat: [
    'Hold the weight close to your chest with both hands.',
    'Sit down between your hips until your elbows come to the inside of your knees.',
    'Stand up through your whole feet, with your chest high.',
  ],
  Hack_Squat: [
    'Lean your back and shoulders against the pads and put your feet as wide as your shoulders on the plate.',
    'Unlock the sledge and bend your knees until your thighs are about level with the plate.',
    'Push up without stretching your knees all the way. Lock the sledge again after the set.',
  ],
  Hammer_Curls: [
    'Stand with a dumbbell in each hand, palms towards each other.',
    'Curl both up without turning your hands.',
    'Lower them slowly until your arms are nearly straight.',
  ],
  Hanging_Leg_Raise: [
    'Hang from the bar with straight arms and legs.',
    'Lift your legs in front of you until they are level, without swinging.',
    'Lower them slowly. Bent knees make it easier.',
  ],
  Hyperextensions_Back_Extensions: [
    'Set the pad just below your hips and hook your heels under the roller.',
    'Bend forward from your hips with a flat back.',
    'Come up until you are straight from head to heels, and no further.',
  ],
  Incline_Dumbbell_Press: [
    'Lie on a bench set to about 30 degrees with the dumbbells beside your upper chest.',
    'Press both up until they nearly meet above your shoulders.',
    'Lower them slowly.',
  ],
  'Incline_Push-Up': [
    'Put your hands on a steady bench or table, a little wider than your shoulders.',
    'Walk your feet back until you are straight from head to heels.',
    'Lower your chest to the edge and push up again. The higher the edge, the easier it is.',
  ],
  Inverted_Row: [
    'Lie under a bar set to about hip height and hold it a little wider than your shoulders.',
    'Make yourself straight from head to heels, with your arms stretched.',
    'Pull your chest to the bar and let yourself down slowly.',
  ],
  Kettlebell_Thruster: [
    'Hold a kettlebell at each shoulder, with your elbows close to your body.',
    'Sit down into a squat with your chest high.',
    'Stand up fast and let that push carry the weights overhead.',
    'Bring them back to your shoulders on the way into the next squat.',
  ],
  Leg_Extensions: [
    'Sit with your knees at the edge of the seat and the roller just above your feet.',
    'Stretch your legs until they are nearly straight, and hold for a moment.',
    'Lower the weight slowly.',
  ],
  Leg_Press: [
    'Sit with your back and hips against the pad and your feet as wide as your shoulders on the plate.',
    'Unlock the plate and bend your knees as far as your hips stay down.',
    'Push through your whole feet without stretching your knees all the way. Lock the plate again after the set.',
  ],
  Leverage_Chest_Press: [
    'Set the seat so that the handles are as high as the middle of your chest.',
    'Press them forward until your arms are straight, with your back against the pad.',
    'Let them come back slowly.',
  ],
  Lying_Leg_Curls: [
    'Lie face down with your knees just past the edge of the pad and the roller above your heels.',
    'Curl your heels towards your buttocks while your hips stay down.',
    'Lower the weight slowly until your legs are nearly straight.',
  ],
  Machine_Shoulder_Military_Press: [
    'Set the seat so that the handles are as high as your shoulders.',
    'Press them up until your arms are straight, with your back against the pad.',
    'Lower them slowly to your shoulders.',
  ],
  Mountain_Climbers: [
    'Hold yourself up on straight arms, with your body in one line.',
    'Draw one knee towards your chest.',
    'Change legs quickly, again and again, while your hips stay low.',
  ],
  'One-Arm_Dumbbell_Row': [
    'Put one hand and one knee on a bench and make your back flat.',
    'Pull the dumbbell up beside your ribs, with your elbow close to you.',
    'Lower it until your arm is straight, and change sides after the set.',
  ],
  'One-Arm_Kettlebell_Swings': [
    'Stand with your feet a little wider than your shoulders and the kettlebell in front of you.',
    'Push your hips back and swing it between your legs, with a flat back.',
    'Drive your hips forward, so that it floats up to chest height. Your arm only guides it.',
    'Let it fall back between your legs into the next swing, and change hands after the set.',
  ],
  Plank: [
    'Lie face down and prop yourself up on your forearms, elbows under your shoulders.',
    'Lift your hips until you are straight from head to heels.',
    'Tighten your stomach and buttocks, breathe calmly and hold.',
  ],
  Power_Clean: [
    'Stand over the bar with a flat back and grip it just outside your legs.',
    'Lift it steadily past your knees, then stand up as fast as you can.',
    'Shrug, drop under the bar and catch it on your shoulders with your elbows high.',
    'Stand tall, then lower the bar with a flat back.',
  ],
  Preacher_Curl: [
    'Sit with your upper arms flat on the pad and hold the bar with your palms up.',
    'Curl it up while your arms stay on the pad.',
    'Lower it slowly until your arms are nearly straight.',
  ],
  Pullups: [
    'Hang from the bar with your palms forward, hands a little wider than your shoulders.',
    'Draw your shoulders down and pull until your chin is over the bar.',
    'Let yourself down slowly until your arms are straight.',
  ],
  Pushups: [
    'Put your hands on the floor a little wider than your shoulders, and make yourself straight from head to heels.',
    'Lower your chest until it nearly touches the floor, with your elbows slightly tucked in.',
    'Push up until your arms are straight. On your knees it is easier.',
  ],
  Rack_Pulls: [
    "Set the bar on the rack's pins at about knee height and grip it just outside your legs.",
    'Make your back flat, push your hips forward and stand tall.',
    'Push your hips back and set the bar down on the pins.',
  ],
  Reverse_Flyes: [
    'Lie with your chest on a sloping bench, or bend forward from your hips with a flat back.',
    'Let the dumbbells hang, palms towards each other.',
    'Lift both to the side up to shoulder height, with your elbows slightly bent.',
    'Lower them slowly.',
  ],
  Romanian_Deadlift: [
    'Stand tall with the bar in front of your thighs and your knees slightly bent.',
    'Push your hips back and let the bar slide down your legs, with a flat back.',
    'Stop when the backs of your thighs are stretched, and bring your hips forward until you stand tall.',
  ],
  Russian_Twist: [
    'Sit with your knees bent and lean back until your stomach tightens.',
    'Turn your shoulders to one side, with your hands together in front of your chest.',
    'Turn slowly to the other side. It is harder with your feet off the floor.',
  ],
  Seated_Cable_Rows: [
    'Sit with your feet against the plate, your knees slightly bent and your back straight.',
    'Pull the handle to your stomach and draw your shoulder blades together.',
    'Let it go forward slowly until your arms are straight, without rounding your back.',
  ],
  Seated_Calf_Raise: [
    'Sit with the balls of your feet on the step and the pad on your thighs.',
    'Let your heels sink until your calves stretch.',
    'Lift them as high as you can and hold for a moment.',
  ],
  'Seated_Dumbbell_Palms-Up_Wrist_Curl': [
    'Sit and rest your forearms on your thighs, palms up, with your wrists past your knees.',
    'Let the dumbbells sink, then curl only your wrists up.',
    'Lower them slowly.',
  ],
  Side_Bridge: [
    'Lie on your side and prop yourself up on your forearm, elbow under your shoulder.',
    'Lift your hips until you are straight from head to feet.',
    'Hold and breathe calmly, then change sides.',
  ],
  Side_Lateral_Raise: [
    'Stand with a dumbbell in each hand at your sides.',
    'Lift both to the side up to shoulder height, with your elbows slightly bent.',
    'Lower them slowly, without swinging.',
  ],
  Split_Squat_with_Dumbbells: [
    'Hold a dumbbell in each hand and put the top of your back foot on a bench behind you.',
    'Lower yourself until your front thigh is about level, with your chest up.',
    'Push up through the front heel. Change legs after the set.',
  ],
  Standing_Biceps_Cable_Curl: [
    'Stand in front of a low pulley and hold the bar with your palms up.',
    'Curl it up while your elbows stay at your sides.',
    'Lower it slowly until your arms are nearly straight.',
  ],
  Standing_Calf_Raises: [
    'Stand with the balls of your feet on the step and your shoulders under the pads.',
    'Let your heels sink until your calves stretch.',
    'Lift them as high as you can and hold for a moment.',
  ],
  Standing_Dumbbell_Triceps_Extension: [
    'Stand and hold one dumbbell overhead with both hands.',
    'Bend your elbows and lower it behind your head, with your upper arms beside your ears.',
    'Stretch your arms again.',
  ],
  Standing_Military_Press: [
    'Stand with the bar on the front of your shoulders, hands just outside them.',
    'Tighten your stomach and buttocks and press the bar straight up past your face.',
    'Bring your head forward under the bar when your arms are straight.',
    'Lower it to your shoulders.',
  ],
  'Straight-Arm_Pulldown': [
    'Stand in front of a high pulley and hold the bar with nearly straight arms.',
    'Pull it down in an arc to your thighs, without bending your elbows further.',
    'Let it rise slowly to the height of your face.',
  ],
  Sumo_Deadlift: [
    'Stand wide over the bar, toes outwards, and grip it between your legs.',
    'Lower your hips, lift your chest and push your knees outwards.',
    'Push the floor away until you stand tall, with the bar close to you.',
    'Let it down the same way.',
  ],
  'T-Bar_Row_with_Handle': [
    'Stand over the bar and hold the handle under its loaded end.',
    'Bend forward from your hips with a flat back and let your arms hang.',
    'Pull the handle to your chest and lower it slowly.',
  ],
  Triceps_Pushdown: [
    'Stand in front of a high pulley and hold the bar with your palms down.',
    'Push it down until your arms are straight, with your elbows at your sides.',
    'Let it rise slowly until your forearms are a little above level.',
  ],
  Upright_Barbell_Row: [
    'Stand with the bar in front of your thighs, hands as wide as your shoulders.',
    'Lift it close along your body until your elbows are at shoulder height, and no higher.',
    'Lower it slowly.',
  ],
  'Wide-Grip_Lat_Pulldown': [
    'Sit with your thighs under the pads and hold the bar wider than your shoulders.',
    'Lean back a little and pull the bar to your upper chest, with your elbows down.',
    'Let it rise slowly until your arms are straight.',
  ],
}
