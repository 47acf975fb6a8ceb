// Written by scripts/emoji/table.ts from Unicode’s published data.

/** For each of the known emoji, in their order: name|version, "*" where it takes a skin tone|search words. */
export const NAMES = `
grinning face|1|cheerful cheery happy laugh nice smile smiling teeth
grinning face with big eyes|0.6|awesome happy mouth open smile smiling teeth yay
grinning face with smiling eyes|0.6|happy laugh lol mouth open smile
beaming face with smiling eyes|0.6|grin grinning happy nice smile teeth
grinning squinting face|0.6|closed eyes haha hahaha happy laugh lol mouth open rofl smile smiling
grinning face with sweat|0.6|cold dejected excited mouth nervous open smile smiling stress stressed
rolling on the floor laughing|3|crying face funny haha happy hehe hilarious joy lmao lol rofl roflmao tear
face with tears of joy|0.6|crying feels funny haha happy hehe hilarious laugh lmao lol rofl roflmao
slightly smiling face|1|happy smile
upside-down face|1|hehe smile
melting face|14|disappear dissolve embarrassed haha heat hot liquid lol sarcasm sarcastic
winking face|0.6|flirt heartbreaker sexy slide tease winks
smiling face with smiling eyes|0.6|blush glad satisfied smile
smiling face with halo|1|angel angelic angels blessed fairy fairytale fantasy happy innocent peaceful smile spirit tale
smiling face with hearts|11|3 adore crush ily love romance smile you
smiling face with heart-eyes|0.6|143 bae feels hearts ily kisses love romance romantic smile xoxo
star-struck|5|excited eyes face grinning smile starry-eyed wow
face blowing a kiss|0.6|adorbs bae flirt heart ily love lover miss muah romantic smooch xoxo you
kissing face|1|143 date dating flirt ily love smooch smooches xoxo you
smiling face|0.6|happy outlined relaxed smile
kissing face with closed eyes|0.6|143 bae blush date dating flirt ily kisses smooches xoxo
kissing face with smiling eyes|1|143 closed date dating flirt ily kisses love night smile
smiling face with tear|13|glad grateful happy joy pain proud relieved smile smiley touched
face savoring food|0.6|delicious eat full hungry smile smiling tasty um yum yummy
face with tongue|1|awesome cool nice party stuck-out sweet
winking face with tongue|0.6|crazy epic eye funny joke loopy nutty party stuck-out wacky weirdo yolo
zany face|5|crazy eye eyes goofy large small
squinting face with tongue|0.6|closed eye eyes gross horrible omg stuck-out taste whatever yolo
money-mouth face|1|paid
smiling face with open hands|1|hug hugging
face with hand over mouth|5|giggle giggling oops realization secret shock sudden surprise whoops
face with open eyes and hand over mouth|14|amazement awe disbelief embarrass gasp omg quiet scared shock surprise
face with peeking eye|14|captivated embarrass hide hiding peep scared shy stare
shushing face|5|quiet shh
thinking face|1|chin consider hmm ponder pondering wondering
saluting face|14|good luck ma’am ok respect salute sir troops yes
zipper-mouth face|1|keep quiet secret shut
face with raised eyebrow|5|disapproval disbelief distrust emoji hmm mild skeptic skeptical skepticism surprise what
neutral face|0.7|awkward blank deadpan expressionless fine jealous meh oh shade straight unamused unhappy unimpressed whatever
expressionless face|1|awkward dead fine inexpressive jealous meh not oh omg straight uh unhappy unimpressed whatever
face without mouth|1|awkward blank expressionless mouthless mute quiet secret silence silent speechless
dotted line face|14|depressed disappear hidden hide introvert invisible meh whatever wtv
face in clouds|13.1|absentminded fog head
smirking face|0.6|boss dapper flirt homie kidding leer shade slick sly smug snicker suave suspicious swag
unamused face|0.6|... bored fine jealous jel jelly pissed smh ugh uhh unhappy weird whatever
face with rolling eyes|1|eyeroll shade ugh whatever
grimacing face|1|awk awkward dentist grimace grinning smile smiling
face exhaling|13.1|blow blowing exhale exhausted gasp groan relief sigh smiley smoke whisper whistle
lying face|3|liar lie pinocchio
shaking face|15|crazy daze earthquake omg panic shock surprise vibrate whoa wow
head shaking horizontally|15.1|no shake
head shaking vertically|15.1|nod yes
relieved face|0.6|calm peace relief zen
pensive face|0.6|awful bored dejected died disappointed losing lost sad sucks
sleepy face|0.6|crying good night sad sleeping tired
drooling face|3|
sleeping face|1|bed bedtime good goodnight nap night tired whatever yawn zzz
face with bags under eyes|16|bored exhausted fatigued late sleepy tired weary
face with medical mask|0.6|cold dentist dermatologist doctor dr germs medicine sick
face with thermometer|1|ill sick
face with head-bandage|1|hurt injury ouch
nauseated face|3|gross nasty sick vomit
face vomiting|5|barf ew gross puke sick spew throw up
sneezing face|3|fever flu gesundheit sick sneeze
hot face|11|dying feverish heat panting red-faced stroke sweating tongue
cold face|11|blue blue-faced freezing frostbite icicles subzero teeth
woozy face|11|dizzy drunk eyes intoxicated mouth tipsy uneven wavy
face with crossed-out eyes|0.6|dead dizzy feels knocked sick tired
face with spiral eyes|13.1|confused dizzy hypnotized omg smiley trouble whoa woah woozy
exploding head|5|blown explode mind mindblown no shocked way
cowboy hat face|3|cowgirl
partying face|11|bday birthday celebrate celebration excited happy hat hooray horn
disguised face|13|eyebrow glasses incognito moustache mustache nose person spy tache tash
smiling face with sunglasses|1|awesome beach bright bro chilling cool rad relaxed shades slay smile style swag win
nerd face|1|brainy clever expert geek gifted glasses intelligent smart
face with monocle|5|classy fancy rich stuffy wealthy
confused face|1|befuddled confusing dunno frown hm meh not sad sorry sure
face with diagonal mouth|14|confused confusion disappointed doubt doubtful frustrated frustration meh skeptical unsure whatever wtv
worried face|1|anxious butterflies nerves nervous sad stress stressed surprised worry
slightly frowning face|1|sad
frowning face|0.7|sad
face with open mouth|1|believe forgot omg shocked surprised sympathy unbelievable unreal whoa wow you
hushed face|1|epic omg stunned surprised whoa woah
astonished face|0.6|cost no omg shocked totally way
flushed face|0.6|amazed awkward crazy dazed dead disbelief embarrassed geez heat hot impressed jeez what wow
distorted face|17|anxiety bloated panic shocked surprised vulnerable
pleading face|11|begging big eyes mercy not please pretty puppy sad why
face holding back tears|14|admiration aww cry embarrassed feelings grateful gratitude joy please proud resist sad
frowning face with open mouth|1|caught guard scared scary surprise what wow
anguished face|1|forgot scared scary stressed surprise unhappy what wow
fearful face|0.6|afraid anxious blame scared worried
anxious face with sweat|0.6|blue cold eek mouth nervous open rushed scared yikes
sad but relieved face|0.6|anxious call close complicated disappointed not sweat time whew
crying face|0.6|awful feels miss sad tear triste unhappy
loudly crying face|0.6|bawling sad sob tear tears unhappy
face screaming in fear|0.6|epic fearful munch scared screamer shocked surprised woah
confounded face|0.6|annoyed confused cringe distraught feels frustrated mad sad
persevering face|0.6|concentrate concentration focus headache persevere
disappointed face|0.6|awful blame dejected fail losing sad unhappy
downcast face with sweat|0.6|close cold feels headache nervous sad scared yikes
weary face|0.6|crying fail feels hungry mad nooo sad sleepy tired unhappy
tired face|0.6|cost feels nap sad sneeze
yawning face|12|bedtime bored goodnight nap night sleep sleepy tired whatever zzz
face with steam from nose|0.6|anger angry feels fume fuming furious fury mad triumph unhappy won
enraged face|0.6|anger angry feels mad maddening pouting red shade unhappy upset
angry face|0.6|anger blame feels frustrated mad maddening rage shade unhappy upset
face with symbols on mouth|5|censor cursing cussing mad pissed swearing
smiling face with horns|1|demon devil evil fairy fairytale fantasy purple shade smile tale
angry face with horns|0.6|demon devil evil fairy fairytale fantasy imp mischievous purple shade tale
skull|0.6|body dead death face fairy fairytale i’m lmao monster tale yolo
skull and crossbones|1|dead death face monster
pile of poo|0.6|bs comic doo dung face fml monster poop smelly smh stink stinks stinky turd
clown face|3|
ogre|0.6|creature devil face fairy fairytale fantasy mask monster scary tale
goblin|0.6|angry creature face fairy fairytale fantasy mask mean monster tale
ghost|0.6|boo creature excited face fairy fairytale fantasy halloween haunting monster scary silly tale
alien|0.6|creature extraterrestrial face fairy fairytale fantasy monster space tale ufo
alien monster|0.6|creature extraterrestrial face fairy fairytale fantasy game gamer games pixelated space tale ufo
robot|1|face monster
grinning cat|0.6|animal face mouth open smile smiling
grinning cat with smiling eyes|0.6|animal face smile
cat with tears of joy|0.6|animal face laugh laughing lol
smiling cat with heart-eyes|0.6|animal face love smile
cat with wry smile|0.6|animal face ironic
kissing cat|0.6|animal closed eye eyes face
weary cat|0.6|animal face oh surprised
crying cat|0.6|animal face sad tear
pouting cat|0.6|animal face
see-no-evil monkey|0.6|embarrassed face forbidden forgot gesture hide omg prohibited scared secret smh watch
hear-no-evil monkey|0.6|animal ears face forbidden gesture listen not prohibited secret shh tmi
speak-no-evil monkey|0.6|animal face forbidden gesture not oops prohibited quiet secret stealth
love letter|0.6|heart mail romance valentine
heart with arrow|0.6|143 adorbs cupid date emotion ily love romance valentine
heart with ribbon|0.6|143 anniversary emotion ily kisses valentine xoxo
sparkling heart|0.6|143 emotion excited good ily kisses morning night sparkle xoxo
growing heart|0.6|143 emotion excited heartpulse ily kisses muah nervous pulse xoxo
beating heart|0.6|143 cardio emotion heartbeat ily love pulsating pulse
revolving hearts|0.6|143 adorbs anniversary emotion
two hearts|0.6|143 anniversary date dating emotion ily kisses love loving xoxo
heart decoration|0.6|143 emotion hearth purple white
heart exclamation|1|heavy mark punctuation
broken heart|0.6|break crushed emotion heartbroken lonely sad
heart on fire|13.1|burn love lust sacred
mending heart|13.1|healthier improving recovering recuperating well
red heart|0.6|emotion love
pink heart|15|143 adorable cute emotion ily like love special sweet
orange heart|5|143
yellow heart|0.6|143 cardiac emotion ily love
green heart|0.6|143 emotion ily love romantic
blue heart|0.6|143 emotion ily love romance
light blue heart|15|143 cute cyan emotion ily like love sky special teal
purple heart|0.6|143 bestest emotion ily love
brown heart|12|143
black heart|3|evil wicked
grey heart|15|143 emotion gray ily love silver slate special
white heart|12|143
kiss mark|0.6|dating emotion heart kissing lips romance sexy
hundred points|0.6|100 a+ agree clearly definitely faithful fleek full keep perfect score true truth yup
anger symbol|0.6|angry comic mad upset
fight cloud|17|argument brawl debate disagreement ruckus wrestle
collision|0.6|bomb boom collide comic explode
dizzy|0.6|comic shining shooting star stars
sweat droplets|0.6|comic drip drops splashing squirt water wet work workout
dashing away|0.6|cloud comic fart fast go gone gotta running smoke
hole|0.7|
speech balloon|0.6|bubble comic dialog message sms talk text typing
eye in speech bubble|2|balloon witness
left speech bubble|2|balloon dialog
right anger bubble|0.7|angry balloon mad
thought balloon|1|bubble cartoon cloud comic daydream decisions dream idea invent invention realize think thoughts wonder
zzz|0.6|comic good goodnight night sleep sleeping sleepy tired
waving hand|0.6*|bye cya g2g greetings gtg hello hey hi later outtie ttfn ttyl wave yo you
raised back of hand|3*|backhand
hand with fingers splayed|0.7*|raised stop
raised hand|0.6*|5 five high stop
vulcan salute|1*|finger hand hands
rightwards hand|14*|handshake hold reach shake
leftwards hand|14*|handshake hold reach shake
palm down hand|14*|dismiss drop dropped pick shoo up
palm up hand|14*|beckon catch come hold know lift me offer tell
leftwards pushing hand|15*|block five halt high hold pause refuse slap stop wait
rightwards pushing hand|15*|block five halt high hold pause refuse slap stop wait
ok hand|0.6*|awesome bet dope fleek fosho got gotcha legit okay pinch rad sure sweet three
pinched fingers|13*|gesture hand hold huh interrogation patience relax sarcastic ugh what zip
pinching hand|12*|amount bit fingers little small sort
victory hand|0.6*|peace
crossed fingers|3*|hand luck
hand with index finger and thumb crossed|14*|<3 expensive heart love money snap
love-you gesture|5*|fingers hand ily three
sign of the horns|1*|finger hand rock-on
call me hand|3*|hang loose shaka
backhand index pointing left|0.6*|finger
backhand index pointing right|0.6*|finger
backhand index pointing up|0.6*|finger
middle finger|1*|hand
backhand index pointing down|0.6*|finger
index pointing up|0.6*|finger hand this
index pointing at the viewer|14*|finger hand poke you
thumbs up|0.6*|+1 good hand like yes
thumbs down|0.6*|-1 bad dislike good hand no nope
raised fist|0.6*|clenched hand punch solidarity
oncoming fist|0.6*|absolutely agree boom bro bruh bump clenched correct hand knuckle pound punch rock ttyl
left-facing fist|3*|leftwards
right-facing fist|3*|rightwards
clapping hands|0.6*|applause approval awesome congrats congratulations excited good great homie job nice prayed well yay
raising hands|0.6*|celebration gesture hooray praise raised
heart hands|14*|<3 love you
open hands|0.6*|hug jazz swerve
palms up together|5*|cupped dua hands pray prayer wish
handshake|3*|agreement deal meeting
folded hands|0.6*|appreciate ask beg blessed bow cmon five gesture high please pray thanks thx
writing hand|0.7*|write
nail polish|0.6*|bored care cosmetics done makeup manicure whatever
selfie|3*|camera phone
flexed biceps|0.6*|arm beast bench bodybuilder bro curls gains gym jacked muscle press ripped strong weightlift
mechanical arm|12|accessibility prosthetic
mechanical leg|12|accessibility prosthetic
leg|11*|bent foot kick knee limb
foot|11*|ankle feet kick stomp
ear|0.6*|body ears hear hearing listen listening sound
ear with hearing aid|12*|accessibility hard
nose|0.6*|body noses nosey odor smell smells
brain|5|intelligent smart
anatomical heart|13|beat cardiology heartbeat organ pulse real red
lungs|13|breath breathe exhalation inhalation organ respiration
tooth|11|dentist pearly teeth white
bone|11|bones dog skeleton wishbone
eyes|0.6|body face googly look looking omg peep see seeing
eye|0.7|1 body one
tongue|0.6|body lick slurp
mouth|0.6|beauty body kiss kissing lips lipstick
biting lip|14|anxious bite fear flirt flirting kiss lipstick nervous sexy uncomfortable worried worry
baby|0.6*|babies children goo infant newborn pregnant young
child|5*|bright-eyed grandchild kid young younger
boy|0.6*|bright-eyed child grandson kid son young younger
girl|0.6*|bright-eyed child daughter granddaughter kid virgo young younger zodiac
person|5*|adult
person: blond hair|0.6*|blond-haired human
man|0.6*|adult bro
person: beard|5*|bearded whiskers
man: beard|13.1*|bearded whiskers
woman: beard|13.1*|bearded whiskers
man: red hair|11*|adult bro
man: curly hair|11*|adult bro
man: white hair|11*|adult bro
man: bald|11*|adult bro
woman|0.6*|adult lady
woman: red hair|11*|adult lady
person: red hair|12.1*|adult
woman: curly hair|11*|adult lady
person: curly hair|12.1*|adult
woman: white hair|11*|adult lady
person: white hair|12.1*|adult
woman: bald|11*|adult lady
person: bald|12.1*|adult
woman: blond hair|4*|blond-haired blonde
man: blond hair|4*|blond-haired
older person|5*|adult elderly grandparent wise
old man|0.6*|adult bald elderly gramps grandfather grandpa wise
old woman|0.6*|adult elderly grandma grandmother granny lady wise
person frowning|0.6*|annoyed disappointed disgruntled disturbed frustrated gesture irritated upset
man frowning|4*|annoyed disappointed disgruntled disturbed frustrated gesture irritated upset
woman frowning|4*|annoyed disappointed disgruntled disturbed frustrated gesture irritated upset
person pouting|0.6*|disappointed downtrodden frown grimace scowl sulk upset whine
man pouting|4*|disappointed downtrodden frown grimace scowl sulk upset whine
woman pouting|4*|disappointed downtrodden frown grimace scowl sulk upset whine
person gesturing no|0.6*|forbidden gesture hand not prohibit
man gesturing no|4*|forbidden gesture hand not prohibit
woman gesturing no|4*|forbidden gesture hand not prohibit
person gesturing ok|0.6*|exercise gesture hand omg
man gesturing ok|4*|exercise gesture hand omg
woman gesturing ok|4*|exercise gesture hand omg
person tipping hand|0.6*|fetch flick flip gossip sarcasm sarcastic sassy seriously whatever
man tipping hand|4*|fetch flick flip gossip sarcasm sarcastic sassy seriously whatever
woman tipping hand|4*|fetch flick flip gossip sarcasm sarcastic sassy seriously whatever
person raising hand|0.6*|gesture here know me pick question raise
man raising hand|4*|gesture here know me pick question raise
woman raising hand|4*|gesture here know me pick question raise
deaf person|12*|accessibility ear gesture hear
deaf man|12*|accessibility ear gesture hear
deaf woman|12*|accessibility ear gesture hear
person bowing|0.6*|apology ask beg favor forgive gesture meditate meditation pity regret sorry
man bowing|4*|apology ask beg favor forgive gesture meditate meditation pity regret sorry
woman bowing|4*|apology ask beg favor forgive gesture meditate meditation pity regret sorry
person facepalming|3*|again bewilder disbelief exasperation no not oh omg shock smh
man facepalming|4*|again bewilder disbelief exasperation no not oh omg shock smh
woman facepalming|4*|again bewilder disbelief exasperation no not oh omg shock smh
person shrugging|3*|doubt dunno guess idk ignorance indifference knows maybe whatever who
man shrugging|4*|doubt dunno guess idk ignorance indifference knows maybe whatever who
woman shrugging|4*|doubt dunno guess idk ignorance indifference knows maybe whatever who
health worker|12.1*|doctor healthcare nurse therapist
man health worker|4*|doctor healthcare nurse therapist
woman health worker|4*|doctor healthcare nurse therapist
student|12.1*|graduate
man student|4*|graduate
woman student|4*|graduate
teacher|12.1*|instructor lecturer professor
man teacher|4*|instructor lecturer professor
woman teacher|4*|instructor lecturer professor
judge|12.1*|justice law scales
man judge|4*|justice law scales
woman judge|4*|justice law scales
farmer|12.1*|gardener rancher
man farmer|4*|gardener rancher
woman farmer|4*|gardener rancher
cook|12.1*|chef
man cook|4*|chef
woman cook|4*|chef
mechanic|12.1*|electrician plumber tradesperson
man mechanic|4*|electrician plumber tradesperson
woman mechanic|4*|electrician plumber tradesperson
factory worker|12.1*|assembly industrial
man factory worker|4*|assembly industrial
woman factory worker|4*|assembly industrial
office worker|12.1*|architect business manager white-collar
man office worker|4*|architect business manager white-collar
woman office worker|4*|architect business manager white-collar
scientist|12.1*|biologist chemist engineer mathematician physicist
man scientist|4*|biologist chemist engineer mathematician physicist
woman scientist|4*|biologist chemist engineer mathematician physicist
technologist|12.1*|coder computer developer inventor software
man technologist|4*|coder computer developer inventor software
woman technologist|4*|coder computer developer inventor software
singer|12.1*|actor entertainer rock rockstar star
man singer|4*|actor entertainer rock rockstar star
woman singer|4*|actor entertainer rock rockstar star
artist|12.1*|palette
man artist|4*|palette
woman artist|4*|palette
pilot|12.1*|plane
man pilot|4*|plane
woman pilot|4*|plane
astronaut|12.1*|rocket space
man astronaut|4*|rocket space
woman astronaut|4*|rocket space
firefighter|12.1*|firetruck
man firefighter|4*|firetruck
woman firefighter|4*|firetruck
police officer|0.6*|apprehend arrest citation cop law over pulled undercover
man police officer|4*|apprehend arrest citation cop law over pulled undercover
woman police officer|4*|apprehend arrest citation cop law over pulled undercover
detective|0.7*|sleuth spy
man detective|4*|sleuth spy
woman detective|4*|sleuth spy
guard|0.6*|buckingham helmet london palace
man guard|4*|buckingham helmet london palace
woman guard|4*|buckingham helmet london palace
ninja|13*|assassin fight fighter hidden person secret skills sly soldier stealth war
construction worker|0.6*|build fix hardhat hat man person rebuild remodel repair
man construction worker|4*|build fix hardhat hat rebuild remodel repair
woman construction worker|4*|build fix hardhat hat rebuild remodel repair
person with crown|14*|monarch noble regal royal royalty
prince|3*|crown fairy fairytale fantasy king royal royalty tale
princess|0.6*|crown fairy fairytale fantasy queen royal royalty tale
person wearing turban|0.6*|
man wearing turban|4*|
woman wearing turban|4*|
person with skullcap|0.6*|chinese gua guapi hat mao pi
woman with headscarf|5*|bandana hijab kerchief mantilla tichel
person in tuxedo|3*|formal wedding
man in tuxedo|13*|formal groom wedding
woman in tuxedo|13*|formal wedding
person with veil|0.6*|wedding
man with veil|13*|wedding
woman with veil|13*|bride wedding
pregnant woman|3*|
pregnant man|14*|belly bloated full overeat
pregnant person|14*|belly bloated full overeat stuffed
breast-feeding|5*|baby mom mother nursing woman
woman feeding baby|13*|mom mother nanny newborn nursing
man feeding baby|13*|dad father nanny newborn nursing
person feeding baby|13*|nanny newborn nursing parent
baby angel|0.6*|church face fairy fairytale fantasy tale
santa claus|0.6*|celebration christmas fairy fantasy father holiday merry tale xmas
mrs. claus|3*|celebration christmas fairy fantasy holiday merry mother santa tale xmas
mx claus|13*|celebration christmas fairy fantasy holiday merry santa tale xmas
superhero|11*|good superpower
man superhero|11*|good superpower
woman superhero|11*|good heroine superpower
supervillain|11*|bad criminal evil superpower
man supervillain|11*|bad criminal evil superpower
woman supervillain|11*|bad criminal evil superpower
mage|5*|fantasy magic play sorcerer sorceress sorcery spell summon witch wizard
man mage|5*|fantasy magic play sorcerer sorceress sorcery spell summon witch wizard
woman mage|5*|fantasy magic play sorcerer sorceress sorcery spell summon witch wizard
fairy|5*|fairytale fantasy myth person pixie tale wings
man fairy|5*|fairytale fantasy myth oberon person pixie puck tale wings
woman fairy|5*|fairytale fantasy myth person pixie tale titania wings
vampire|5*|blood dracula fangs halloween scary supernatural teeth undead
man vampire|5*|blood fangs halloween scary supernatural teeth undead
woman vampire|5*|blood fangs halloween scary supernatural teeth undead
merperson|5*|creature fairytale folklore ocean sea siren trident
merman|5*|creature fairytale folklore neptune ocean poseidon sea siren trident triton
mermaid|5*|creature fairytale folklore merwoman ocean sea siren trident
elf|5*|elves enchantment fantasy folklore magic magical myth
man elf|5*|elves enchantment fantasy folklore magic magical myth
woman elf|5*|elves enchantment fantasy folklore magic magical myth
genie|5|djinn fantasy jinn lamp myth rub wishes
man genie|5|djinn fantasy jinn lamp myth rub wishes
woman genie|5|djinn fantasy jinn lamp myth rub wishes
zombie|5|apocalypse dead halloween horror scary undead walking
man zombie|5|apocalypse dead halloween horror scary undead walking
woman zombie|5|apocalypse dead halloween horror scary undead walking
troll|14|fairy fantasy monster tale trolling
hairy creature|17|bigfoot cryptid forest giant sasquatch woodwose yeti
person getting massage|0.6*|face headache relax relaxing salon soothe spa tension therapy treatment
man getting massage|4*|face headache relax relaxing salon soothe spa tension therapy treatment
woman getting massage|4*|face headache relax relaxing salon soothe spa tension therapy treatment
person getting haircut|0.6*|barber beauty chop cosmetology groom parlor shears style
man getting haircut|4*|barber beauty chop cosmetology groom parlor person shears style
woman getting haircut|4*|barber beauty chop cosmetology groom parlor person shears style
person walking|0.6*|amble gait hike man pace pedestrian stride stroll
man walking|4*|amble gait hike pace pedestrian stride stroll
woman walking|4*|amble gait hike pace pedestrian stride stroll
person walking: facing right|15.1*|amble gait hike man pace pedestrian stride stroll
woman walking: facing right|15.1*|amble gait hike pace pedestrian stride stroll
man walking: facing right|15.1*|amble gait hike pace pedestrian stride stroll
person standing|12*|
man standing|12*|
woman standing|12*|
person kneeling|12*|knees
man kneeling|12*|knees
woman kneeling|12*|knees
person kneeling: facing right|15.1*|knees
woman kneeling: facing right|15.1*|knees
man kneeling: facing right|15.1*|knees
person with white cane|12.1*|accessibility blind probing
person with white cane: facing right|15.1*|accessibility blind probing
man with white cane|12*|accessibility blind probing
man with white cane: facing right|15.1*|accessibility blind probing
woman with white cane|12*|accessibility blind probing
woman with white cane: facing right|15.1*|accessibility blind probing
person in motorized wheelchair|12.1*|accessibility
person in motorized wheelchair: facing right|15.1*|accessibility
man in motorized wheelchair|12*|accessibility
man in motorized wheelchair: facing right|15.1*|accessibility
woman in motorized wheelchair|12*|accessibility
woman in motorized wheelchair: facing right|15.1*|accessibility
person in manual wheelchair|12.1*|accessibility
person in manual wheelchair: facing right|15.1*|accessibility
man in manual wheelchair|12*|accessibility
man in manual wheelchair: facing right|15.1*|accessibility
woman in manual wheelchair|12*|accessibility
woman in manual wheelchair: facing right|15.1*|accessibility
person running|0.6*|fast hurry marathon move quick race racing rush speed
man running|4*|fast hurry marathon move quick race racing rush speed
woman running|4*|fast hurry marathon move quick race racing rush speed
person running: facing right|15.1*|fast hurry marathon move quick race racing rush speed
woman running: facing right|15.1*|fast hurry marathon move quick race racing rush speed
man running: facing right|15.1*|fast hurry marathon move quick race racing rush speed
ballet dancer|17|
woman dancing|0.6*|dance dancer elegant festive flair flamenco groove let’s salsa tango
man dancing|3*|dance dancer elegant festive flair flamenco groove let’s salsa tango
person in suit levitating|0.7*|business
people with bunny ears|0.6|bestie bff counterpart dancer double identical pair party partying soulmate twin twinsies
men with bunny ears|4|bestie bff counterpart dancer double identical pair party partying people soulmate twin twinsies
women with bunny ears|4|bestie bff counterpart dancer double identical pair party partying people soulmate twin twinsies
person in steamy room|5*|day luxurious pamper relax sauna spa steambath unwind
man in steamy room|5*|day luxurious pamper relax sauna spa steambath unwind
woman in steamy room|5*|day luxurious pamper relax sauna spa steambath unwind
person climbing|5*|climber mountain rock scale up
man climbing|5*|climber mountain rock scale up
woman climbing|5*|climber mountain rock scale up
person fencing|3|fencer sword
horse racing|1*|jockey racehorse riding sport
skier|0.7|snow
snowboarder|0.6*|ski sport
person golfing|0.7*|ball birdie caddy driving green pga putt range tee
man golfing|4*|ball birdie caddy driving green pga putt range tee
woman golfing|4*|ball birdie caddy driving green pga putt range tee
person surfing|0.6*|beach ocean sport surfer swell waves
man surfing|4*|beach ocean sport surfer swell waves
woman surfing|4*|beach ocean person sport surfer swell waves
person rowing boat|1*|canoe cruise fishing lake oar paddle raft river rowboat
man rowing boat|4*|canoe cruise fishing lake oar paddle raft river rowboat
woman rowing boat|4*|canoe cruise fishing lake oar paddle raft river rowboat
person swimming|0.6*|freestyle sport swimmer triathlon
man swimming|4*|freestyle sport swimmer triathlon
woman swimming|4*|freestyle sport swimmer triathlon
person bouncing ball|0.7*|athletic basketball championship dribble net player throw
man bouncing ball|4*|athletic basketball championship dribble net player throw
woman bouncing ball|4*|athletic basketball championship dribble net player throw
person lifting weights|0.7*|barbell bodybuilder deadlift lifter powerlifting weightlifter workout
man lifting weights|4*|barbell bodybuilder deadlift lifter powerlifting weightlifter workout
woman lifting weights|4*|barbell bodybuilder deadlift lifter powerlifting weightlifter workout
person biking|1*|bicycle bicyclist bike cycle cyclist riding sport
man biking|4*|bicycle bicyclist bike cycle cyclist riding sport
woman biking|4*|bicycle bicyclist bike cycle cyclist riding sport
person mountain biking|1*|bicycle bicyclist bike cycle cyclist riding sport
man mountain biking|4*|bicycle bicyclist bike cycle cyclist riding sport
woman mountain biking|4*|bicycle bicyclist bike cycle cyclist riding sport
person cartwheeling|3*|active excited flip gymnastics happy somersault
man cartwheeling|4*|active excited flip gymnastics happy somersault
woman cartwheeling|4*|active excited flip gymnastics happy somersault
people wrestling|3|combat duel grapple ring tournament wrestle
men wrestling|4|combat duel grapple ring tournament wrestle
women wrestling|4|combat duel grapple ring tournament wrestle
person playing water polo|3*|sport swimming waterpolo
man playing water polo|4*|sport swimming waterpolo
woman playing water polo|4*|sport swimming waterpolo
person playing handball|3*|athletics catch chuck hurl lob pitch sport throw toss
man playing handball|4*|athletics catch chuck hurl lob pitch sport throw toss
woman playing handball|4*|athletics catch chuck hurl lob pitch sport throw toss
person juggling|3*|act balance balancing handle juggle manage multitask skill
man juggling|4*|act balance balancing handle juggle manage multitask skill
woman juggling|4*|act balance balancing handle juggle manage multitask skill
person in lotus position|5*|cross legged legs meditation peace relax serenity yoga yogi zen
man in lotus position|5*|cross legged legs meditation peace relax serenity yoga yogi zen
woman in lotus position|5*|cross legged legs meditation peace relax serenity yoga yogi zen
person taking bath|0.6*|bathtub tub
person in bed|1*|bedtime good goodnight hotel nap night sleep tired zzz
people holding hands|12|bae bestie bff couple dating flirt friends twins
women holding hands|1*|bae bestie bff couple dating flirt friends girls sisters twins
woman and man holding hands|0.6*|bae bestie bff couple dating flirt friends twins
men holding hands|1*|bae bestie bff boys brothers couple dating flirt friends twins
kiss|0.6*|anniversary babe bae couple date dating heart love mwah person romance together xoxo
kiss: woman, man|2|anniversary babe bae couple date dating heart love mwah person romance together xoxo
kiss: man, man|2|anniversary babe bae couple date dating heart love mwah person romance together xoxo
kiss: woman, woman|2|anniversary babe bae couple date dating heart love mwah person romance together xoxo
couple with heart|0.6*|anniversary babe bae dating kiss love person relationship romance together you
couple with heart: woman, man|2|anniversary babe bae dating kiss love person relationship romance together you
couple with heart: man, man|2|anniversary babe bae dating kiss love person relationship romance together you
couple with heart: woman, woman|2|anniversary babe bae dating kiss love person relationship romance together you
family: man, woman, boy|2|child
family: man, woman, girl|2|child
family: man, woman, girl, boy|2|child
family: man, woman, boy, boy|2|child
family: man, woman, girl, girl|2|child
family: man, man, boy|2|child
family: man, man, girl|2|child
family: man, man, girl, boy|2|child
family: man, man, boy, boy|2|child
family: man, man, girl, girl|2|child
family: woman, woman, boy|2|child
family: woman, woman, girl|2|child
family: woman, woman, girl, boy|2|child
family: woman, woman, boy, boy|2|child
family: woman, woman, girl, girl|2|child
family: man, boy|4|child
family: man, boy, boy|4|child
family: man, girl|4|child
family: man, girl, boy|4|child
family: man, girl, girl|4|child
family: woman, boy|4|child
family: woman, boy, boy|4|child
family: woman, girl|4|child
family: woman, girl, boy|4|child
family: woman, girl, girl|4|child
speaking head|0.7|face silhouette
bust in silhouette|0.6|mysterious shadow
busts in silhouette|1|bff everyone friend friends people
people hugging|13|comfort embrace farewell friendship goodbye hello love thanks
family|0.6|child
family: adult, adult, child|15.1|
family: adult, adult, child, child|15.1|
family: adult, child|15.1|
family: adult, child, child|15.1|
footprints|0.6|barefoot clothing omw walk
fingerprint|16|clue crime detective forensics identity mystery safety trace
monkey face|0.6|animal banana
monkey|0.6|animal banana
gorilla|3|animal
orangutan|12|animal ape monkey
dog face|0.6|adorbs animal pet puppies puppy
dog|0.7|animal animals dogs pet
guide dog|12|accessibility animal blind
service dog|12|accessibility animal assistance
poodle|0.6|animal dog fluffy
wolf|0.6|animal face
fox|3|animal face
raccoon|11|animal curious sly
cat face|0.6|animal kitten kitty pet
cat|0.7|animal animals cats kitten pet
black cat|13|animal feline halloween meow unlucky
lion|1|alpha animal face leo mane order rawr roar safari strong zodiac
tiger face|0.6|animal big cat predator
tiger|1|animal big cat predator zoo
leopard|1|animal big cat predator zoo
horse face|0.6|animal dressage equine farm horses
moose|15|alces animal antlers elk mammal
donkey|15|animal ass burro hinny mammal mule stubborn
horse|0.6|animal equestrian farm racehorse racing
unicorn|1|face
zebra|5|animal stripe
deer|3|animal
bison|13|animal buffalo herd wisent
cow face|0.6|animal farm milk moo
ox|1|animal animals bull farm taurus zodiac
water buffalo|1|animal zoo
cow|1|animal animals farm milk moo
pig face|0.6|animal bacon farm pork
pig|1|animal bacon farm pork sow
boar|0.6|animal pig
pig nose|0.6|animal face farm smell snout
ram|1|animal aries horns male sheep zodiac zoo
ewe|0.6|animal baa farm female fluffy lamb sheep wool
goat|1|animal capricorn farm milk zodiac
camel|1|animal desert dromedary hump one
two-hump camel|0.6|animal bactrian desert
llama|11|alpaca animal guanaco vicuña wool
giraffe|5|animal spots
elephant|0.6|animal
mammoth|13|animal extinction large tusk wooly
rhinoceros|3|animal
hippopotamus|11|animal
mouse face|0.6|animal
mouse|1|animal animals
rat|1|animal
hamster|0.6|animal face pet
rabbit face|0.6|animal bunny pet
rabbit|1|animal bunny pet
chipmunk|0.7|animal squirrel
beaver|13|animal dam teeth
hedgehog|5|animal spiny
bat|3|animal vampire
bear|0.6|animal face grizzly growl honey
polar bear|13|animal arctic white
koala|0.6|animal australia bear down face marsupial under
panda|0.6|animal bamboo face
sloth|12|lazy slow
otter|12|animal fishing playful
skunk|12|animal stink
kangaroo|11|animal joey jump marsupial
badger|11|animal honey pester
paw prints|0.6|feet paws
turkey|1|bird gobble thanksgiving
chicken|0.6|animal bird ornithology
rooster|1|animal bird ornithology
hatching chick|0.6|animal baby bird egg
baby chick|0.6|animal bird ornithology
front-facing baby chick|0.6|animal bird newborn ornithology
bird|0.6|animal ornithology
penguin|0.6|animal antarctica bird ornithology
dove|0.7|bird fly ornithology peace
eagle|3|animal bird ornithology
duck|3|animal bird ornithology
swan|11|animal bird cygnet duckling ornithology ugly
owl|3|animal bird ornithology wise
dodo|13|animal bird extinction large ornithology
feather|13|bird flight light plumage
flamingo|12|animal bird flamboyant ornithology tropical
peacock|11|animal bird colorful ornithology ostentatious peahen pretty proud
parrot|11|animal bird ornithology pirate talk
wing|15|angelic ascend aviation bird fly flying heavenly mythology soar
black bird|15|animal beak caw corvid crow ornithology raven rook
goose|15|animal bird duck flock fowl gaggle gander geese honk ornithology silly
phoenix|15.1|ascend ascension emerge fantasy firebird glory immortal rebirth reincarnation reinvent renewal revival revive rise transform
frog|0.6|animal face
crocodile|1|animal zoo
turtle|0.6|animal terrapin tortoise
lizard|3|animal reptile
snake|0.6|animal bearer ophiuchus serpent zodiac
dragon face|0.6|animal fairy fairytale tale
dragon|1|animal fairy fairytale knights tale
sauropod|5|brachiosaurus brontosaurus dinosaur diplodocus
t-rex|5|dinosaur tyrannosaurus
spouting whale|0.6|animal beach face ocean
whale|1|animal beach ocean
dolphin|0.6|animal beach flipper ocean
orca|17|marine ocean whale
seal|13|animal lion ocean
fish|0.6|animal dinner fishes fishing pisces zodiac
tropical fish|0.6|animal fishes
blowfish|0.6|animal
shark|3|animal fish
octopus|0.6|animal creature ocean
spiral shell|0.6|animal beach conch sea
coral|14|change climate ocean reef sea
jellyfish|15|animal aquarium burn invertebrate life marine ocean ouch plankton sea sting stinger tentacles
crab|1|cancer zodiac
lobster|11|animal bisque claws seafood
shrimp|3|food shellfish small
squid|3|animal food mollusk
oyster|12|diving pearl
snail|0.6|animal escargot garden nature slug
butterfly|3|insect pretty
bug|0.6|animal garden insect
ant|0.6|animal garden insect
honeybee|0.6|animal bumblebee insect nature spring
beetle|13|animal bug insect
lady beetle|0.6|animal garden insect ladybird ladybug nature
cricket|5|animal bug grasshopper insect orthoptera
cockroach|13|animal insect pest
spider|0.7|animal insect
spider web|0.7|
scorpion|1|scorpius zodiac
mosquito|11|bite disease fever insect malaria pest virus
fly|13|animal disease insect maggot pest rotting
worm|13|animal annelid earthworm parasite
microbe|11|amoeba bacteria science virus
bouquet|0.6|anniversary birthday date flower love plant romance
cherry blossom|0.6|flower plant spring springtime
white flower|0.6|
lotus|14|beauty buddhism calm flower hinduism peace purity serenity
rosette|0.7|plant
rose|0.6|beauty elegant flower love plant red valentine
wilted flower|3|dying
hibiscus|0.6|flower plant
sunflower|0.6|outdoors plant
blossom|0.6|buttercup dandelion flower plant
tulip|0.6|blossom flower growth plant
hyacinth|15|bloom bluebonnet flower indigo lavender lilac lupine plant purple shrub snapdragon spring violet
seedling|0.6|plant sapling sprout young
potted plant|13|decor grow house nurturing
evergreen tree|1|christmas forest pine
deciduous tree|1|forest green habitat shedding
palm tree|0.6|beach plant tropical
cactus|0.6|desert drought nature plant
sheaf of rice|0.6|ear grain grains plant
herb|0.6|leaf plant
shamrock|1|irish plant
four leaf clover|0.6|4 four-leaf irish lucky plant
maple leaf|0.6|falling
fallen leaf|0.6|autumn falling
leaf fluttering in wind|0.6|blow
empty nest|14|branch home nesting
nest with eggs|14|bird branch nesting
mushroom|0.6|fungus toadstool
leafless tree|16|bare barren branches dead drought trunk winter wood
grapes|0.6|dionysus fruit
melon|0.6|cantaloupe fruit
watermelon|0.6|fruit
tangerine|0.6|c citrus fruit nectarine orange vitamin
lemon|1|citrus fruit sour
lime|15.1|acidity citrus cocktail fruit garnish key margarita mojito refreshing salsa sour tangy tequila tropical zest
banana|0.6|fruit potassium
pineapple|0.6|colada fruit pina tropical
mango|11|food fruit tropical
red apple|0.6|diet food fruit health ripe
green apple|0.6|fruit
pear|1|fruit
peach|0.6|fruit
cherries|0.6|berries cherry fruit red
strawberry|0.6|fruit
blueberries|13|berry bilberry blueberry food fruit
kiwi fruit|3|food
tomato|0.6|food fruit vegetable
olive|13|food
coconut|5|colada palm piña
avocado|3|food fruit
eggplant|0.6|aubergine vegetable
potato|3|food vegetable
carrot|3|food vegetable
ear of corn|0.6|crops farm maize maze
hot pepper|0.7|
bell pepper|13|capsicum food vegetable
cucumber|3|food pickle vegetable
leafy green|11|bok burgers cabbage choy kale lettuce salad
broccoli|5|cabbage wild
garlic|12|flavoring
onion|12|flavoring
peanuts|3|food vegetable
beans|14|food kidney legume small
chestnut|0.6|almond plant
ginger root|15|beer health herb natural spice
pea pod|15|beans beanstalk edamame legume soybean vegetable veggie
brown mushroom|15.1|food fungi fungus nature pizza portobello shiitake spore sprout toppings truffle vegetable vegetarian veggie
root vegetable|16|beet food garden radish salad turnip vegetarian
bread|0.6|carbs food grain loaf restaurant toast wheat
croissant|3|bread breakfast crescent food french roll
baguette bread|3|food french
flatbread|13|arepa food gordita lavash naan pita
pretzel|5|convoluted twisted
bagel|11|bakery bread breakfast schmear
pancakes|3|breakfast crêpe food hotcake
waffle|12|breakfast indecisive iron
cheese wedge|1|
meat on bone|0.6|
poultry leg|0.6|bone chicken drumstick hungry turkey
cut of meat|5|chop lambchop porkchop red steak
bacon|3|breakfast food meat
hamburger|0.6|eat fast food hungry
french fries|0.6|fast food
pizza|0.6|cheese food hungry pepperoni slice
hot dog|1|frankfurter hotdog sausage
sandwich|5|bread
taco|1|mexican
burrito|1|mexican wrap
tamale|13|food mexican pamonha wrapped
stuffed flatbread|3|falafel food gyro kebab
falafel|12|chickpea meatball
egg|3|breakfast food
cooking|0.6|breakfast easy egg fry frying over pan restaurant side sunny up
shallow pan of food|3|casserole paella
pot of food|0.6|soup stew
fondue|13|cheese chocolate food melted pot ski
bowl with spoon|5|breakfast cereal congee oatmeal porridge
green salad|3|food
popcorn|1|movie
butter|12|dairy
salt|11|condiment flavor mad salty shaker taste upset
canned food|5|
bento box|0.6|food
rice cracker|0.6|food
rice ball|0.6|food japanese
cooked rice|0.6|food
curry rice|0.6|food
steaming bowl|0.6|chopsticks food noodle pho ramen soup
spaghetti|0.6|food meatballs pasta restaurant
roasted sweet potato|0.6|food
oden|0.6|food kebab restaurant seafood skewer stick
sushi|0.6|food
fried shrimp|0.6|prawn tempura
fish cake with swirl|0.6|food pastry restaurant
moon cake|11|autumn festival yuèbǐng
dango|0.6|dessert japanese skewer stick sweet
dumpling|5|empanada gyōza jiaozi pierogi potsticker
fortune cookie|5|prophecy
takeout box|5|chopsticks delivery food oyster pail
soft ice cream|0.6|dessert food icecream restaurant serve sweet
shaved ice|0.6|dessert restaurant sweet
ice cream|0.6|dessert food restaurant sweet
doughnut|0.6|breakfast dessert donut food sweet
cookie|0.6|chip chocolate dessert sweet
birthday cake|0.6|bday celebration dessert happy pastry sweet
shortcake|0.6|dessert pastry slice sweet
cupcake|11|bakery dessert sprinkles sugar sweet treat
pie|5|apple filling fruit meat pastry pumpkin slice
chocolate bar|0.6|candy dessert halloween sweet tooth
candy|0.6|cavities dessert halloween restaurant sweet tooth wrapper
lollipop|0.6|candy dessert food restaurant sweet
custard|0.6|dessert pudding sweet
honey pot|0.6|barrel bear food honeypot jar sweet
baby bottle|1|babies birth born drink infant milk newborn
glass of milk|3|drink
hot beverage|0.6|cafe caffeine chai coffee drink morning steaming tea
teapot|13|brew drink food
teacup without handle|0.6|beverage drink oolong
sake|0.6|bar beverage bottle cup drink restaurant
bottle with popping cork|1|bar drink
wine glass|0.6|alcohol bar beverage booze club drink drinking drinks restaurant
cocktail glass|0.6|alcohol bar booze club drink drinking drinks mad martini men
tropical drink|0.6|alcohol bar booze club cocktail drinking drinks drunk mai party tai tropics
beer mug|0.6|alcohol ale bar booze drink drinking drinks octoberfest oktoberfest pint stein summer
clinking beer mugs|0.6|alcohol bar booze bottoms cheers drinking drinks
clinking glasses|3|celebrate drink
tumbler glass|3|liquor scotch shot whiskey whisky
pouring liquid|14|accident drink empty glass oops spill water
cup with straw|5|drink juice malt soda soft water
bubble tea|13|boba food milk pearl
beverage box|12|juice straw sweet
mate|12|drink
ice|12|cold cube iceberg
chopsticks|5|hashi jeotgarak kuaizi
fork and knife with plate|0.7|cooking dinner eat
fork and knife|0.6|breakfast breaky cooking cutlery delicious dinner eat feed food hungry lunch restaurant yum yummy
spoon|3|eat tableware
kitchen knife|0.6|chef cooking hocho tool weapon
jar|14|condiment container empty nothing sauce store
amphora|1|aquarius cooking drink jug tool weapon zodiac
globe showing europe-africa|0.7|earth world
globe showing americas|0.7|earth world
globe showing asia-australia|0.6|earth world
globe with meridians|1|earth internet web world worldwide
world map|0.7|
map of japan|0.6|
compass|11|direction magnetic navigation orienteering
snow-capped mountain|0.7|cold
mountain|0.7|
landslide|17|avalanche danger disaster earthquake mountain mudslide rocks
volcano|0.6|eruption mountain nature
mount fuji|0.6|mountain nature
camping|0.7|
beach with umbrella|0.7|
desert|0.7|
desert island|0.7|
national park|0.7|
stadium|0.7|
classical building|0.7|
building construction|0.7|crane
brick|11|bricks clay mortar wall
rock|13|boulder heavy solid stone tough
wood|13|log lumber timber
hut|13|home house roundhouse shelter yurt
houses|0.7|
derelict house|0.7|home
house|0.6|building country heart home ranch settle simple suburban suburbia where
house with garden|0.6|building country heart home ranch settle simple suburban suburbia where
office building|0.6|city cubical job
japanese post office|0.6|building
post office|1|building european
hospital|0.6|building doctor medicine
bank|0.6|building
hotel|0.6|building
love hotel|0.6|building
convenience store|0.6|24 building hours
school|0.6|building
department store|0.6|building
factory|0.6|building
japanese castle|0.6|building
castle|0.6|building european
wedding|0.6|chapel hitched nuptials romance
tokyo tower|0.6|
statue of liberty|0.6|new ny nyc york
church|0.6|bless chapel christian cross religion
mosque|1|islam masjid muslim religion
hindu temple|12|
synagogue|1|jew jewish judaism religion temple
shinto shrine|0.7|religion
kaaba|1|hajj islam muslim religion umrah
fountain|0.6|
tent|0.6|camping
foggy|0.6|
night with stars|0.6|
cityscape|0.7|
sunrise over mountains|0.6|morning
sunrise|0.6|morning nature
cityscape at dusk|0.6|building evening landscape sun sunset
sunset|0.6|building dusk
bridge at night|0.6|
hot springs|0.6|hotsprings steaming
carousel horse|0.6|entertainment
playground slide|14|amusement park playing sliding theme
ferris wheel|0.6|amusement park theme
roller coaster|0.6|amusement park theme
barber pole|0.6|cut fresh haircut shave
circus tent|0.6|
locomotive|1|caboose engine railway steam train trains travel
railway car|0.6|electric train tram travel trolleybus
high-speed train|0.6|railway shinkansen
bullet train|0.6|high-speed nose railway shinkansen speed travel
train|1|arrived choo railway
metro|0.6|subway travel
light rail|1|arrived monorail railway
station|0.6|railway train
tram|1|trolleybus
monorail|1|vehicle
mountain railway|1|car trip
tram car|1|bus trolley trolleybus
bus|0.6|school vehicle
oncoming bus|0.7|cars
trolleybus|1|tram
minibus|1|drive van vehicle
ambulance|0.6|emergency vehicle
fire engine|0.6|truck
police car|0.6|5–0 cops patrol
oncoming police car|0.7|
taxi|0.6|cab cabbie car drive vehicle yellow
oncoming taxi|1|cab cabbie cars drove hail yellow
automobile|0.6|car driving vehicle
oncoming automobile|0.7|car cars drove vehicle
sport utility vehicle|0.6|car drive recreational sportutility
pickup truck|13|automobile car flatbed pick-up transportation
delivery truck|0.6|car drive vehicle
articulated lorry|1|car drive move semi truck vehicle
tractor|1|vehicle
racing car|0.7|zoom
motorcycle|0.7|racing
motor scooter|3|
manual wheelchair|12|accessibility
motorized wheelchair|12|accessibility
auto rickshaw|12|tuk
bicycle|0.6|bike class cycling cyclist gang ride spin spinning
kick scooter|3|
skateboard|11|skater wheels
roller skate|13|blades skates sport
bus stop|0.6|busstop
motorway|0.7|highway road
railway track|0.7|train
oil drum|0.7|
fuel pump|0.6|diesel fuelpump gas gasoline station
wheel|14|car circle tire turn vehicle
police car light|0.6|alarm alert beacon emergency revolving siren
horizontal traffic light|0.6|intersection signal stop stoplight
vertical traffic light|1|drove intersection signal stop stoplight
stop sign|3|octagonal
construction|0.6|barrier
anchor|0.6|ship tool
ring buoy|14|float life lifesaver preserver rescue safety save saver swim
sailboat|0.6|resort sailing sea yacht
canoe|3|boat
speedboat|0.6|billionaire lake luxury millionaire summer travel
passenger ship|0.7|
ferry|0.7|boat passenger
motor boat|0.7|motorboat
ship|0.6|boat passenger travel
airplane|0.6|aeroplane fly flying jet travel
small airplane|0.7|aeroplane
airplane departure|1|aeroplane check-in departures
airplane arrival|1|aeroplane arrivals arriving landing
parachute|12|hang-glide parasail skydive
seat|0.6|chair
helicopter|1|roflcopter travel vehicle
suspension railway|1|
mountain cableway|1|gondola lift ski
aerial tramway|1|cable car gondola ropeway
satellite|0.7|space
rocket|0.6|launch rockets space travel
flying saucer|5|aliens extra terrestrial ufo
bellhop bell|0.7|hotel
luggage|11|bag packing roller suitcase travel
hourglass done|0.6|sand time timer
hourglass not done|0.6|flowing hours sand timer waiting yolo
watch|0.6|clock time
alarm clock|0.6|hours hrs late time waiting
stopwatch|1|clock time
timer clock|1|
mantelpiece clock|0.7|time
twelve o’clock|0.6|12 12:00 time
twelve-thirty|0.7|12 12:30 30 clock time
one o’clock|0.6|1 1:00 time
one-thirty|0.7|1 1:30 30 clock time
two o’clock|0.6|2 2:00 time
two-thirty|0.7|2 2:30 30 clock time
three o’clock|0.6|3 3:00 time
three-thirty|0.7|3 30 3:30 clock time
four o’clock|0.6|4 4:00 time
four-thirty|0.7|30 4 4:30 clock time
five o’clock|0.6|5 5:00 time
five-thirty|0.7|30 5 5:30 clock time
six o’clock|0.6|6 6:00 time
six-thirty|0.7|30 6 6:30 clock
seven o’clock|0.6|0 7 7:00
seven-thirty|0.7|30 7 7:30 clock
eight o’clock|0.6|8 8:00 time
eight-thirty|0.7|30 8 8:30 clock time
nine o’clock|0.6|9 9:00 time
nine-thirty|0.7|30 9 9:30 clock time
ten o’clock|0.6|0 10 10:00
ten-thirty|0.7|10 10:30 30 clock time
eleven o’clock|0.6|11 11:00 time
eleven-thirty|0.7|11 11:30 30 clock time
new moon|0.6|dark space
waxing crescent moon|1|dreams space
first quarter moon|0.6|space
waxing gibbous moon|0.6|space
full moon|0.6|space
waning gibbous moon|1|space
last quarter moon|1|space
waning crescent moon|1|space
crescent moon|0.6|ramadan space
new moon face|1|space
first quarter moon face|0.6|space
last quarter moon face|0.7|dreams
thermometer|0.7|weather
sun|0.6|bright rays space sunny weather
full moon face|1|bright
sun with face|1|beach bright day heat shine sunny sunshine weather
ringed planet|12|saturn saturnine
star|0.6|astronomy medium stars white
glowing star|0.6|glittery night shining sparkle
shooting star|0.6|falling night space
milky way|0.6|space
cloud|0.6|weather
sun behind cloud|0.6|cloudy weather
cloud with lightning and rain|0.7|thunder thunderstorm
sun behind small cloud|0.7|weather
sun behind large cloud|0.7|weather
sun behind rain cloud|0.7|weather
cloud with rain|0.7|weather
cloud with snow|0.7|cold weather
cloud with lightning|0.7|weather
tornado|0.7|cloud weather whirlwind
fog|0.7|cloud weather
wind face|0.7|blow cloud
cyclone|0.6|dizzy hurricane twister typhoon weather
rainbow|0.6|gay genderqueer glbt glbtq lesbian lgbt lgbtq lgbtqia nature pride queer trans transgender weather
closed umbrella|0.6|clothing rain
umbrella|0.7|clothing rain
umbrella with rain drops|0.6|clothing weather
umbrella on ground|0.7|rain sun
high voltage|0.6|danger electric electricity lightning nature thunder thunderbolt zap
snowflake|0.6|cold weather
snowman|0.7|cold
snowman without snow|0.6|cold
comet|1|space
fire|0.6|af burn flame hot lit litaf tool
droplet|0.6|cold comic nature sad sweat tear water weather
water wave|0.6|nature ocean surf surfer surfing
jack-o-lantern|0.6|celebration halloween pumpkin
christmas tree|0.6|celebration
fireworks|0.6|boom celebration entertainment yolo
sparkler|0.6|boom celebration fireworks
firecracker|11|dynamite explosive fireworks light pop popping spark
sparkles|0.6|* magic star
balloon|0.6|birthday celebrate celebration
party popper|0.6|awesome birthday celebrate celebration excited hooray tada woohoo
confetti ball|0.6|celebrate celebration party woohoo
tanabata tree|0.6|banner celebration japanese
pine decoration|0.6|bamboo celebration japanese plant
japanese dolls|0.6|celebration festival
carp streamer|0.6|celebration
wind chime|0.6|bell celebration
moon viewing ceremony|0.6|celebration
red envelope|11|gift good hóngbāo lai luck money see
ribbon|0.6|celebration
wrapped gift|0.6|birthday bow box celebration christmas present surprise
reminder ribbon|0.7|celebration
admission tickets|0.7|
ticket|0.6|admission stub
military medal|0.7|award celebration
trophy|0.6|champion champs prize slay sport victory win winning
sports medal|1|award gold winner
1st place medal|3|first gold
2nd place medal|3|second silver
3rd place medal|3|bronze third
soccer ball|0.6|football futbol sport
baseball|0.6|sport
softball|11|glove sports underarm
basketball|0.6|hoop sport
volleyball|1|game
american football|0.6|bowl sport super
rugby football|1|sport
tennis|0.6|ball racquet sport
flying disc|11|ultimate
bowling|0.6|ball game sport strike
cricket game|1|ball bat
field hockey|1|ball game stick
ice hockey|1|game puck stick
lacrosse|11|ball goal sports stick
ping pong|1|ball bat game paddle pingpong table tennis
badminton|1|birdie game racquet shuttlecock
boxing glove|3|
martial arts uniform|3|judo karate taekwondo
goal net|3|
flag in hole|0.6|golf sport
ice skate|0.7|skating
fishing pole|0.6|entertainment sport
diving mask|12|scuba snorkeling
running shirt|0.6|athletics sash
skis|0.6|snow sport
sled|5|luge sledge sleigh snow toboggan
curling stone|5|game rock
bullseye|0.6|dart direct entertainment game hit target
yo-yo|12|fluctuate toy
kite|12|fly soar
water pistol|0.6|gun handgun revolver tool weapon
pool 8 ball|0.6|8ball billiard eight game
crystal ball|0.6|fairy fairytale fantasy fortune future magic tale tool
magic wand|13|magician witch wizard
video game|0.6|controller entertainment
joystick|0.7|game video videogame
slot machine|0.6|casino gamble gambling game slots
game die|0.6|dice entertainment
puzzle piece|11|clue interlocking jigsaw
teddy bear|11|plaything plush stuffed toy
piñata|13|candy celebrate celebration cinco de festive mayo party pinada pinata
mirror ball|14|dance disco glitter party
nesting dolls|13|babooshka baboushka babushka matryoshka russia
spade suit|0.6|card game
heart suit|0.6|card emotion game hearts
diamond suit|0.6|card game
club suit|0.6|card clubs game
chess pawn|11|dupe expendable
joker|0.6|card game wildcard
mahjong red dragon|0.6|game
flower playing cards|0.6|game japanese
performing arts|0.6|actor actress entertainment mask theater theatre thespian
framed picture|0.7|art museum painting
artist palette|0.6|artsy arty colorful creative entertainment museum painter painting
thread|11|needle sewing spool string
sewing needle|13|embroidery stitches sutures tailoring thread
yarn|11|ball crochet knit
knot|13|cord rope tangled tie twine twist
glasses|0.6|clothing eye eyeglasses eyewear
sunglasses|0.7|dark eye eyewear
goggles|11|dive eye protection scuba swimming welding
lab coat|11|clothes doctor dr experiment jacket scientist white
safety vest|12|emergency
necktie|0.6|clothing employed serious shirt
t-shirt|0.6|blue casual clothes clothing collar dressed shopping tshirt weekend
jeans|0.6|blue casual clothes clothing denim dressed pants shopping trousers weekend
scarf|5|bundle cold neck up
gloves|5|hand
coat|5|brr bundle cold jacket up
socks|5|stocking
dress|0.6|clothes clothing dressed fancy shopping
kimono|0.6|clothing comfortable
sari|12|clothing dress
one-piece swimsuit|12|bathing
briefs|12|bathing one-piece suit swimsuit underwear
shorts|12|bathing pants suit swimsuit underwear
bikini|0.6|bathing beach clothing pool suit swim
woman’s clothes|0.6|blouse clothing collar dress dressed lady shirt shopping
folding hand fan|15|clack clap cool cooling dance flirt flutter hot shy
purse|0.6|clothes clothing coin dress fancy handbag shopping
handbag|0.6|clothes clothing dress lady purse shopping
clutch bag|0.6|clothes clothing dress handbag pouch purse
shopping bags|0.7|hotel
backpack|0.6|backpacking bag bookbag education rucksack satchel school
thong sandal|13|beach flip flop sandals shoe thongs zōri
man’s shoe|0.6|brown clothes clothing feet foot kick shoes shopping
running shoe|0.6|athletic clothes clothing fast kick shoes shopping sneaker tennis
hiking boot|11|backpacking brown camping outdoors shoe
flat shoe|11|ballet comfy flats slip-on slipper
high-heeled shoe|0.6|clothes clothing dress fashion heels shoes shopping stiletto woman
woman’s sandal|0.6|clothing shoe
ballet shoes|12|dance
woman’s boot|0.6|clothes clothing dress shoe shoes shopping
hair pick|15|afro comb groom
crown|0.6|clothing family king medieval queen royal royalty win
woman’s hat|0.6|clothes clothing garden hats party
top hat|0.6|clothes clothing fancy formal magic tophat
graduation cap|0.6|celebration clothing education hat scholar
billed cap|5|baseball bent dad hat
military helmet|13|army soldier war warrior
rescue worker’s helmet|0.7|aid cross face hat
prayer beads|1|clothing necklace religion
lipstick|0.6|cosmetics date makeup
ring|0.6|diamond engaged engagement married romance shiny sparkling wedding
gem stone|0.6|diamond engagement jewel money romance wedding
muted speaker|1|quiet silent sound
speaker low volume|0.7|soft sound
speaker medium volume|1|sound
speaker high volume|0.6|loud music sound
loudspeaker|0.6|address communication public sound
megaphone|0.6|cheering sound
postal horn|1|
bell|0.6|break church sound
bell with slash|1|forbidden mute no not prohibited quiet silent sound
musical score|0.6|note
musical note|0.6|sound
musical notes|0.6|sound
studio microphone|0.7|music
level slider|0.7|music
control knobs|0.7|music
microphone|0.6|karaoke music sing sound
headphone|0.6|earbud sound
radio|0.6|entertainment tbt video
saxophone|0.6|instrument music
trumpet|0.6|instrument music
trombone|17|brass instrument jazz music sad slide
accordion|13|box concertina instrument music squeeze squeezebox
guitar|0.6|instrument music strat
musical keyboard|0.6|instrument piano
violin|0.6|instrument music
banjo|12|music stringed
drum|3|drumsticks music
long drum|13|beat conga instrument rhythm
maracas|15|cha dance instrument music party percussion rattle shake shaker
flute|15|band fife flautist instrument marching music orchestra piccolo pipe recorder woodwind
harp|16|cupid instrument love music orchestra
mobile phone|0.6|cell communication telephone
mobile phone with arrow|0.6|build call cell communication receive telephone
telephone|0.6|
telephone receiver|0.6|communication voip
pager|0.6|communication
fax machine|0.6|communication
battery|0.6|
low battery|14|drained electronic energy power
electric plug|0.6|electricity
laptop|0.6|computer office pc personal
desktop computer|0.7|monitor
printer|0.7|computer
keyboard|1|computer
computer mouse|0.7|
trackball|0.7|computer
computer disk|0.6|minidisk optical
floppy disk|0.6|computer
optical disk|0.6|blu-ray cd computer dvd
dvd|0.6|blu-ray cd computer disk optical
abacus|11|calculation calculator
movie camera|0.6|bollywood cinema film hollywood record
film frames|0.7|cinema movie
film projector|0.7|cinema movie video
clapper board|0.6|action movie
television|0.6|tv video
camera|0.6|photo selfie snap tbt trip video
camera with flash|1|video
video camera|0.6|camcorder tbt
videocassette|0.6|old school tape vcr vhs
magnifying glass tilted left|0.6|lab left-pointing science search tool
magnifying glass tilted right|0.6|contact lab right-pointing science search tool
candle|0.7|light
light bulb|0.6|comic electric idea
flashlight|0.6|electric tool torch
red paper lantern|0.6|bar light restaurant
diya lamp|12|light oil
notebook with decorative cover|0.6|decorated education school writing
closed book|0.6|education
open book|0.6|education fantasy knowledge library novels reading
green book|0.6|education fantasy library reading
blue book|0.6|education fantasy library reading
orange book|0.6|education fantasy library reading
books|0.6|education fantasy knowledge library novels reading school study
notebook|0.6|
ledger|0.6|notebook
page with curl|0.6|document paper
scroll|0.6|paper
page facing up|0.6|document paper
newspaper|0.6|communication
rolled-up newspaper|0.7|
bookmark tabs|0.6|marker
bookmark|0.6|
label|0.7|tag
coin|13|dollar euro gold metal money rich silver treasure
money bag|0.6|bank bet billion cash cost dollar gold million moneybag paid paying pot rich win
treasure chest|17|gem gold jewels loot money prize silver valuables wealth
yen banknote|0.6|bill currency money
dollar banknote|0.6|bill currency money
euro banknote|1|100 bill currency money rich
pound banknote|1|bill billion cash currency money pounds
money with wings|0.6|bank banknote bill billion cash dollar fly million note pay
credit card|0.6|bank cash charge money pay
receipt|11|accounting bookkeeping evidence invoice proof
chart increasing with yen|0.6|bank currency graph growth market money rise trend upward
envelope|0.6|e-mail email letter
e-mail|0.6|email letter
incoming envelope|0.6|delivering e-mail email letter mail receive sent
envelope with arrow|0.6|communication down e-mail email letter mail outgoing send sent
outbox tray|0.6|email letter mail sent
inbox tray|0.6|email letter mail receive zero
package|0.6|box communication delivery parcel shipping
closed mailbox with raised flag|0.6|communication postbox
closed mailbox with lowered flag|0.6|postbox
open mailbox with raised flag|0.7|postbox
open mailbox with lowered flag|0.7|postbox
postbox|0.6|mail mailbox
ballot box with ballot|0.7|
pencil|0.6|
black nib|0.6|pen
fountain pen|0.7|
pen|0.7|ballpoint
paintbrush|0.7|painting
crayon|0.7|
memo|0.6|communication media notes pencil
briefcase|0.6|office
file folder|0.6|
open file folder|0.6|
card index dividers|0.7|
calendar|0.6|date
tear-off calendar|0.6|
spiral notepad|0.7|
spiral calendar|0.7|pad
card index|0.6|old rolodex school
chart increasing|0.6|data graph growth right trend up upward
chart decreasing|0.6|data down downward graph negative trend
bar chart|0.6|data graph
clipboard|0.6|do list notes
pushpin|0.6|collage
round pushpin|0.6|location map
paperclip|0.6|
linked paperclips|0.7|
straight ruler|0.6|angle edge math straightedge
triangular ruler|0.6|angle math set slide triangle
scissors|0.6|cut cutting paper tool
card file box|0.7|
file cabinet|0.7|filing paper
wastebasket|0.7|can garbage trash
locked|0.6|closed private
unlocked|0.6|cracked open
locked with pen|0.6|ink nib privacy
locked with key|0.6|bike closed secure
key|0.6|keys lock major password unlock
old key|0.7|clue lock
hammer|0.6|home improvement repairs tool
axe|12|chop hatchet split wood
pick|0.7|hammer mining tool
hammer and pick|1|tool
hammer and wrench|0.7|spanner tool
dagger|0.7|knife weapon
crossed swords|1|weapon
bomb|0.6|boom comic dangerous explosion hot
boomerang|13|rebound repercussion weapon
bow and arrow|1|archer archery sagittarius tool weapon zodiac
shield|0.7|weapon
carpentry saw|13|carpenter cut lumber tool trim
wrench|0.6|home improvement spanner tool
screwdriver|13|flathead handy tool
nut and bolt|0.6|home improvement tool
gear|1|cog cogwheel tool
clamp|0.7|compress tool vice
balance scale|1|justice libra scales tool weight zodiac
white cane|12|accessibility blind probing
link|0.6|links
broken chain|15.1|break breaking cuffs freedom
chains|0.7|
hook|13|catch crook curve ensnare point selling
toolbox|11|chest mechanic red
magnet|11|attraction horseshoe magnetic negative positive shape u
ladder|13|climb rung step
shovel|16|bury dig garden hole plant scoop snow spade
alembic|1|chemistry tool
test tube|11|chemist chemistry experiment lab science
petri dish|11|bacteria biologist biology culture lab
dna|11|biologist evolution gene genetics life
microscope|1|experiment lab science tool
telescope|1|contact extraterrestrial science tool
satellite antenna|0.6|aliens contact dish science
syringe|0.6|doctor flu medicine needle shot sick tool vaccination
drop of blood|12|bleed donation injury medicine menstruation
pill|0.6|doctor drugs medicated medicine pills sick vitamin
adhesive bandage|12|
crutch|14|aid cane disability help hurt injured mobility stick
stethoscope|12|doctor heart medicine
x-ray|14|bones doctor medical skeleton skull xray
door|0.6|back closet front
elevator|13|accessibility hoist lift
mirror|13|makeup reflection reflector speculum
window|13|air frame fresh opening transparent view
bed|0.7|hotel sleep
couch and lamp|0.7|hotel
chair|12|seat sit
toilet|0.6|bathroom
plunger|13|cup force plumber poop suction toilet
shower|1|water
bathtub|1|
mouse trap|13|bait cheese lure mousetrap snare
razor|12|sharp shave
lotion bottle|11|moisturizer shampoo sunscreen
safety pin|11|diaper punk rock
broom|11|cleaning sweeping witch
basket|11|farming laundry picnic
roll of paper|11|toilet towels
bucket|13|cask pail vat
soap|11|bar bathing clean cleaning lather soapdish
bubbles|14|burp clean floating pearl soap underwater
toothbrush|13|bathroom clean dental hygiene teeth toiletry
sponge|11|absorbing cleaning porous soak
fire extinguisher|11|quench
shopping cart|3|trolley
cigarette|0.6|smoking
coffin|1|dead death vampire
headstone|13|cemetery dead grave graveyard memorial rip tomb tombstone
funeral urn|1|ashes death
nazar amulet|11|bead blue charm evil-eye talisman
hamsa|14|amulet fatima fortune guide hand mary miriam palm protect protection
moai|0.6|face moyai statue stoneface travel
placard|13|demonstration notice picket plaque protest sign
identification card|14|credentials document license security
atm sign|0.6|automated bank cash money teller
litter in bin sign|1|litterbin
potable water|1|drinking
wheelchair symbol|0.6|access handicap
men’s room|0.6|bathroom lavatory man restroom toilet wc
women’s room|0.6|bathroom lavatory restroom toilet wc woman
restroom|0.6|bathroom lavatory toilet wc
baby symbol|0.6|changing
water closet|0.6|bathroom lavatory restroom toilet wc
passport control|1|
customs|1|packing
baggage claim|1|arrived bags case checked journey packing plane ready travel trip
left luggage|1|baggage case locker
warning|0.6|caution
children crossing|1|pedestrian traffic
no entry|0.6|do fail forbidden not pass prohibited traffic
prohibited|0.6|entry forbidden no not smoke
no bicycles|1|bike forbidden not prohibited
no smoking|0.6|forbidden not prohibited smoke
no littering|1|forbidden not prohibited
non-potable water|1|dry non-drinking prohibited
no pedestrians|1|forbidden not prohibited
no mobile phones|1|cell forbidden not prohibited telephone
no one under eighteen|0.6|18 age forbidden not prohibited restriction underage
radioactive|1|sign
biohazard|1|sign
up arrow|0.6|cardinal direction north
up-right arrow|0.6|direction intercardinal northeast
right arrow|0.6|cardinal direction east
down-right arrow|0.6|direction intercardinal southeast
down arrow|0.6|cardinal direction south
down-left arrow|0.6|direction intercardinal southwest
left arrow|0.6|cardinal direction west
up-left arrow|0.6|direction intercardinal northwest
up-down arrow|0.6|
left-right arrow|0.6|
right arrow curving left|0.6|
left arrow curving right|0.6|
right arrow curving up|0.6|
right arrow curving down|0.6|
clockwise vertical arrows|0.6|refresh reload
counterclockwise arrows button|1|again anticlockwise deja refresh rewindershins vu
back arrow|0.6|
end arrow|0.6|
on! arrow|0.6|mark
soon arrow|0.6|brb omw
top arrow|0.6|homie up
place of worship|1|pray religion
atom symbol|1|atheist
om|0.7|hindu religion
star of david|0.7|jew jewish judaism religion
wheel of dharma|0.7|buddhist religion
yin yang|0.7|difficult lives religion tao taoist total yinyang
latin cross|0.7|christ christian religion
orthodox cross|1|christian religion
star and crescent|0.7|islam muslim ramadan religion
peace symbol|1|healing peaceful
menorah|1|candelabrum candlestick hanukkah jewish judaism religion
dotted six-pointed star|0.6|fortune jewish judaism
khanda|15|deg fateh khalsa religion sikh sikhism tegh
aries|0.6|horoscope ram zodiac
taurus|0.6|bull horoscope ox zodiac
gemini|0.6|horoscope twins zodiac
cancer|0.6|crab horoscope zodiac
leo|0.6|horoscope lion zodiac
virgo|0.6|horoscope zodiac
libra|0.6|balance horoscope justice scales zodiac
scorpio|0.6|horoscope scorpion scorpius zodiac
sagittarius|0.6|archer horoscope zodiac
capricorn|0.6|goat horoscope zodiac
aquarius|0.6|bearer horoscope water zodiac
pisces|0.6|fish horoscope zodiac
ophiuchus|0.6|bearer serpent snake zodiac
shuffle tracks button|1|arrow crossed
repeat button|1|arrow clockwise
repeat single button|1|arrow clockwise once
play button|0.6|arrow right triangle
fast-forward button|0.6|arrow double
next track button|0.7|arrow scene triangle
play or pause button|1|arrow right triangle
reverse button|0.6|arrow left triangle
fast reverse button|0.6|arrow double rewind
last track button|0.7|arrow previous scene triangle
upwards button|0.6|arrow red
fast up button|0.6|arrow double
downwards button|0.6|arrow red
fast down button|0.6|arrow double
pause button|0.7|bar double vertical
stop button|0.7|square
record button|0.7|circle
eject button|1|
cinema|0.6|camera film movie
dim button|1|brightness low
bright button|1|brightness light
antenna bars|0.6|cell communication mobile phone signal telephone
wireless|15|broadband computer connectivity hotspot internet network router smartphone wi-fi wifi wlan
vibration mode|0.6|cell communication mobile phone telephone
mobile phone off|0.6|cell telephone
female sign|4|woman
male sign|4|man
transgender symbol|13|
multiply|0.6|cancel multiplication sign x ×
plus|0.6|+
minus|0.6|- heavy math sign −
divide|0.6|division heavy math sign ÷
heavy equals sign|14|answer equality math
infinity|11|forever unbounded universal
double exclamation mark|0.6|! !! bangbang punctuation
exclamation question mark|0.6|! !? ? interrobang punctuation
red question mark|0.6|? punctuation
white question mark|0.6|? outlined punctuation
white exclamation mark|0.6|! outlined punctuation
red exclamation mark|0.6|! punctuation
wavy dash|0.6|punctuation
currency exchange|0.6|bank money
heavy dollar sign|0.6|billion cash charge currency million money pay
medical symbol|4|aesculapius medicine staff
recycling symbol|0.6|recycle
fleur-de-lis|1|knights
trident emblem|0.6|anchor poseidon ship tool
name badge|0.6|
japanese symbol for beginner|0.6|chevron green leaf tool yellow
hollow red circle|0.6|heavy large
check mark button|0.6|checked checkmark complete completed done fixed tick ✓
check box with check|0.6|ballot checked done off tick ✓
check mark|0.6|checked checkmark done heavy tick ✓
cross mark|0.6|cancel multiplication multiply x ×
cross mark button|0.6|multiplication multiply square x ×
curly loop|0.6|
double curly loop|1|
part alternation mark|0.6|
eight-spoked asterisk|0.6|*
eight-pointed star|0.6|*
sparkle|0.6|*
copyright|0.6|
registered|0.6|
trade mark|0.6|tm trademark
splatter|16|drip holi ink liquid mess paint spill stain
keycap: #|0.6|
keycap: *|2|
keycap: 0|0.6|zero
keycap: 1|0.6|one
keycap: 2|0.6|two
keycap: 3|0.6|three
keycap: 4|0.6|four
keycap: 5|0.6|five
keycap: 6|0.6|six
keycap: 7|0.6|seven
keycap: 8|0.6|eight
keycap: 9|0.6|nine
keycap: 10|0.6|
input latin uppercase|0.6|abcd letters
input latin lowercase|0.6|abcd letters
input numbers|0.6|1234
input symbols|0.6|% & ♪ 〒
input latin letters|0.6|abc alphabet
a button (blood type)|0.6|
ab button (blood type)|0.6|
b button (blood type)|0.6|
cl button|0.6|
cool button|0.6|
free button|0.6|
information|0.6|
id button|0.6|identity
circled m|0.6|
new button|0.6|
ng button|0.6|
o button (blood type)|0.6|
ok button|0.6|okay
p button|0.6|parking
sos button|0.6|help
up! button|0.6|mark
vs button|0.6|versus
japanese “here” button|0.6|katakana
japanese “service charge” button|0.6|katakana
japanese “monthly amount” button|0.6|ideograph
japanese “not free of charge” button|0.6|ideograph
japanese “reserved” button|0.6|ideograph
japanese “bargain” button|0.6|ideograph
japanese “discount” button|0.6|ideograph
japanese “free of charge” button|0.6|ideograph
japanese “prohibited” button|0.6|ideograph
japanese “acceptable” button|0.6|ideograph
japanese “application” button|0.6|ideograph
japanese “passing grade” button|0.6|ideograph
japanese “vacancy” button|0.6|ideograph
japanese “congratulations” button|0.6|ideograph
japanese “secret” button|0.6|ideograph
japanese “open for business” button|0.6|ideograph
japanese “no vacancy” button|0.6|ideograph
red circle|0.6|geometric
orange circle|12|
yellow circle|12|
green circle|12|
blue circle|0.6|geometric
purple circle|12|
brown circle|12|
black circle|0.6|geometric
white circle|0.6|geometric
red square|12|card penalty
orange square|12|
yellow square|12|card penalty
green square|12|
blue square|12|
purple square|12|
brown square|12|
black large square|0.6|geometric
white large square|0.6|geometric
black medium square|0.6|geometric
white medium square|0.6|geometric
black medium-small square|0.6|geometric
white medium-small square|0.6|geometric
black small square|0.6|geometric
white small square|0.6|geometric
large orange diamond|0.6|geometric
large blue diamond|0.6|geometric
small orange diamond|0.6|geometric
small blue diamond|0.6|geometric
red triangle pointed up|0.6|geometric
red triangle pointed down|0.6|geometric
diamond with a dot|0.6|comic geometric
radio button|0.6|geometric
white square button|0.6|geometric outlined
black square button|0.6|geometric
chequered flag|0.6|checkered finish flags game race racing sport win
triangular flag|0.6|construction golf post
crossed flags|0.6|celebration japanese
black flag|1|waving
white flag|0.7|waving
rainbow flag|4|bisexual gay genderqueer glbt glbtq lesbian lgbt lgbtq lgbtqia pride queer trans transgender
transgender flag|13|blue light pink white
pirate flag|11|jolly plunder roger treasure
flag: ascension island|2|ac
flag: andorra|2|ad
flag: united arab emirates|2|ae
flag: afghanistan|2|
flag: antigua & barbuda|2|
flag: anguilla|2|ai
flag: albania|2|
flag: armenia|2|am
flag: angola|2|ao
flag: antarctica|2|aq
flag: argentina|2|
flag: american samoa|2|as
flag: austria|2|at
flag: australia|2|
flag: aruba|2|aw
flag: åland islands|2|ax
flag: azerbaijan|2|
flag: bosnia & herzegovina|2|ba
flag: barbados|2|bb
flag: bangladesh|2|bd
flag: belgium|2|
flag: burkina faso|2|bf
flag: bulgaria|2|bg
flag: bahrain|2|bh
flag: burundi|2|bi
flag: benin|2|bj
flag: st. barthélemy|2|bl
flag: bermuda|2|bm
flag: brunei|2|bn
flag: bolivia|2|
flag: caribbean netherlands|2|bq
flag: brazil|2|
flag: bahamas|2|bs
flag: bhutan|2|bt
flag: bouvet island|2|bv
flag: botswana|2|bw
flag: belarus|2|by
flag: belize|2|bz
flag: canada|2|
flag: cocos (keeling) islands|2|cc
flag: congo - kinshasa|2|cd
flag: central african republic|2|cf
flag: congo - brazzaville|2|cg
flag: switzerland|2|ch
flag: côte d’ivoire|2|ci
flag: cook islands|2|ck
flag: chile|2|cl
flag: cameroon|2|cm
flag: china|0.6|cn
flag: colombia|2|
flag: clipperton island|2|cp
flag: sark|16|cq
flag: costa rica|2|cr
flag: cuba|2|
flag: cape verde|2|cv
flag: curaçao|2|cw
flag: christmas island|2|cx
flag: cyprus|2|
flag: czechia|2|
flag: germany|0.6|de
flag: diego garcia|2|dg
flag: djibouti|2|
flag: denmark|2|dk
flag: dominica|2|dm
flag: dominican republic|2|
flag: algeria|2|dz
flag: ceuta & melilla|2|ea
flag: ecuador|2|
flag: estonia|2|ee
flag: egypt|2|
flag: western sahara|2|eh
flag: eritrea|2|
flag: spain|0.6|es
flag: ethiopia|2|
flag: european union|2|
flag: finland|2|
flag: fiji|2|fj
flag: falkland islands|2|fk
flag: micronesia|2|fm
flag: faroe islands|2|fo
flag: france|0.6|
flag: gabon|2|
flag: united kingdom|0.6|gb
flag: grenada|2|gd
flag: georgia|2|
flag: french guiana|2|gf
flag: guernsey|2|gg
flag: ghana|2|
flag: gibraltar|2|
flag: greenland|2|gl
flag: gambia|2|gm
flag: guinea|2|gn
flag: guadeloupe|2|gp
flag: equatorial guinea|2|gq
flag: greece|2|
flag: south georgia & south sandwich islands|2|gs
flag: guatemala|2|gt
flag: guam|2|
flag: guinea-bissau|2|gw
flag: guyana|2|gy
flag: hong kong sar china|2|hk
flag: heard & mcdonald islands|2|hm
flag: honduras|2|hn
flag: croatia|2|hr
flag: haiti|2|ht
flag: hungary|2|
flag: canary islands|2|ic
flag: indonesia|2|id
flag: ireland|2|ie
flag: israel|2|il
flag: isle of man|2|im
flag: india|2|
flag: british indian ocean territory|2|io
flag: iraq|2|iq
flag: iran|2|
flag: iceland|2|is
flag: italy|0.6|
flag: jersey|2|
flag: jamaica|2|jm
flag: jordan|2|
flag: japan|0.6|jp
flag: kenya|2|
flag: kyrgyzstan|2|kg
flag: cambodia|2|kh
flag: kiribati|2|
flag: comoros|2|km
flag: st. kitts & nevis|2|kn
flag: north korea|2|kp
flag: south korea|0.6|kr
flag: kuwait|2|kw
flag: cayman islands|2|ky
flag: kazakhstan|2|kz
flag: laos|2|
flag: lebanon|2|lb
flag: st. lucia|2|lc
flag: liechtenstein|2|
flag: sri lanka|2|lk
flag: liberia|2|lr
flag: lesotho|2|ls
flag: lithuania|2|lt
flag: luxembourg|2|
flag: latvia|2|lv
flag: libya|2|ly
flag: morocco|2|ma
flag: monaco|2|mc
flag: moldova|2|md
flag: montenegro|2|me
flag: st. martin|2|mf
flag: madagascar|2|mg
flag: marshall islands|2|mh
flag: north macedonia|2|mk
flag: mali|2|ml
flag: myanmar (burma)|2|mm
flag: mongolia|2|mn
flag: macao sar china|2|mo
flag: northern mariana islands|2|mp
flag: martinique|2|mq
flag: mauritania|2|mr
flag: montserrat|2|ms
flag: malta|2|mt
flag: mauritius|2|mu
flag: maldives|2|mv
flag: malawi|2|mw
flag: mexico|2|mx
flag: malaysia|2|my
flag: mozambique|2|mz
flag: namibia|2|
flag: new caledonia|2|nc
flag: niger|2|ne
flag: norfolk island|2|nf
flag: nigeria|2|ng
flag: nicaragua|2|
flag: netherlands|2|nl
flag: norway|2|
flag: nepal|2|np
flag: nauru|2|nr
flag: niue|2|nu
flag: new zealand|2|nz
flag: oman|2|
flag: panama|2|
flag: peru|2|
flag: french polynesia|2|pf
flag: papua new guinea|2|pg
flag: philippines|2|
flag: pakistan|2|pk
flag: poland|2|pl
flag: st. pierre & miquelon|2|pm
flag: pitcairn islands|2|pn
flag: puerto rico|2|pr
flag: palestinian territories|2|ps
flag: portugal|2|pt
flag: palau|2|pw
flag: paraguay|2|py
flag: qatar|2|
flag: réunion|2|re
flag: romania|2|
flag: serbia|2|rs
flag: russia|0.6|
flag: rwanda|2|
flag: saudi arabia|2|
flag: solomon islands|2|sb
flag: seychelles|2|sc
flag: sudan|2|sd
flag: sweden|2|se
flag: singapore|2|sg
flag: st. helena|2|sh
flag: slovenia|2|si
flag: svalbard & jan mayen|2|sj
flag: slovakia|2|sk
flag: sierra leone|2|sl
flag: san marino|2|sm
flag: senegal|2|sn
flag: somalia|2|
flag: suriname|2|sr
flag: south sudan|2|ss
flag: são tomé & príncipe|2|st
flag: el salvador|2|sv
flag: sint maarten|2|sx
flag: syria|2|
flag: eswatini|2|sz
flag: tristan da cunha|2|
flag: turks & caicos islands|2|tc
flag: chad|2|td
flag: french southern territories|2|tf
flag: togo|2|tg
flag: thailand|2|
flag: tajikistan|2|tj
flag: tokelau|2|tk
flag: timor-leste|2|tl
flag: turkmenistan|2|tm
flag: tunisia|2|tn
flag: tonga|2|
flag: türkiye|2|tr
flag: trinidad & tobago|2|tt
flag: tuvalu|2|tv
flag: taiwan|2|tw
flag: tanzania|2|tz
flag: ukraine|2|ua
flag: uganda|2|
flag: u.s. outlying islands|2|um
flag: united nations|4|
flag: united states|0.6|us
flag: uruguay|2|uy
flag: uzbekistan|2|
flag: vatican city|2|
flag: st. vincent & grenadines|2|vc
flag: venezuela|2|
flag: british virgin islands|2|vg
flag: u.s. virgin islands|2|
flag: vietnam|2|vn
flag: vanuatu|2|vu
flag: wallis & futuna|2|wf
flag: samoa|2|ws
flag: kosovo|2|xk
flag: yemen|2|
flag: mayotte|2|yt
flag: south africa|2|za
flag: zambia|2|zm
flag: zimbabwe|2|zw
flag: england|5|gbeng
flag: scotland|5|gbsct
flag: wales|5|gbwls
`
