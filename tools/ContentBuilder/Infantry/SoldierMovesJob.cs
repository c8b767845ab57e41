/*
 * Assembles an animator controller from generated clips and packs it into one output. Build takes
 * the arm clips of the usual weapon, sets out the parameters, and hands the clips to Legs and
 * Arms, which each return a layer. Legs blends gaits by velocity through Compass and Moving, while
 * Arms plays actions on triggers; both use the same Sprint clip. Transitions name their target
 * state by string, so a state's name and the strings that lead to it must change together.
 */
using Vantrel.Core.FPS;
using static Vantrel.Core.FPS.ArmyAnimationController;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the controller of all soldiers, with its clips: legs in the first layer, arms in the second.</summary>
public sealed class SoldierMovesJob : ContentJob
{
    /// <summary>
    /// These default speeds fix where each gait lies in the blend and the velocity its clip is made
    /// for, so changing the defaults changes both.
    /// </summary>
    private static readonly ArmyMovementConfig Speeds = new();

    public override string Name => "people/soldier-moves";
    public override int Version => 1;
    public override float TypicalSeconds => 0.3f;

    public override void Build(JobOutput output)
    {
        // Keyed by the names that WeaponGrip gives its clips, such as BodyFire; a missing one
        // throws when it is looked up. WeaponJob lists each weapon's clips under the same names,
        // so a rename touches the weapons too.
        Dictionary<string, AnimationClip> arms = WeaponGrip.Usual.Clips().ToDictionary(clip => clip.Name);
        var controller = new AnimatorController
        {
            Name = Path.GetFileNameWithoutExtension(ArmyCharacterAnimationController.ControllerName),
            Parameters =
            [
                .. Parameters(AnimatorParameterKind.Trigger, 0, PARAM_FIRE, PARAM_RELOAD, PARAM_EMPTY_RELOAD, PARAM_WIELD, PARAM_JUMP, PARAM_SLIDE, PARAM_GRENADE),
                .. Parameters(AnimatorParameterKind.Float, 1, PARAM_RELOAD_SPEED, PARAM_FIRE_SPEED, PARAM_EMPTY_RELOAD_SPEED),
                .. Parameters(AnimatorParameterKind.Float, 0, PARAM_FORWARD, PARAM_STRAFE, PARAM_SPEED, PARAM_IDLE_INDEX, PARAM_FIRE_INDEX),
                .. Parameters(AnimatorParameterKind.Bool, 0, PARAM_CROUCH, PARAM_RUN, PARAM_SLIDING),
                .. Parameters(AnimatorParameterKind.Bool, 1, PARAM_GROUNDED)
            ],
            Layers = [Legs(arms["Sprint"]), Arms(arms)],
            MixesFeet = true
        };
        output.Write($"BuiltInRes/core/{ArmyCharacterAnimationController.ControllerName}", ClipBundle.Pack(controller));
    }

    /// <summary>
    /// The value is where a parameter starts. The speeds start at 1 because at 0 their clips would
    /// stand still, and PARAM_GROUNDED starts at 1 because otherwise the legs would begin by
    /// falling into JumpLoop.
    /// </summary>
    private static IEnumerable<AnimatorParameter> Parameters(AnimatorParameterKind kind, float value, params string[] names) =>
        names.Select(name => new AnimatorParameter { Name = name, Kind = kind, Value = value });

    private static AnimatorLayer Legs(AnimationClip sprint)
    {
        // The empty prefix keeps the plain names that the next lines look up.
        List<BlendPoint> upright = Compass("", LegClips.Jog, 1, LegClips.StandIdle());
        BlendPoint right = upright.First(point => point.Clip!.Name == "StrafeRight");
        // The left strafe is the right one mirrored, at the opposite velocity: (sideSpeed, 0)
        // becomes (-sideSpeed, 0). The crouching blend keeps a clip for each side.
        upright[upright.FindIndex(point => point.Clip!.Name == "StrafeLeft")] = new BlendPoint { Clip = right.Clip, At = -right.At, IsMirrored = true };
        // This is the velocity for which WeaponGrip makes the clip, so its steps fit the ground at
        // this point.
        upright.Add(new BlendPoint { Clip = sprint, At = new Vector2(0, Speeds.runSpeed) });

        // Shared by both moving states and SlideLoop, so that leaving the ground without a jump
        // also leads to the air loop. JumpStart goes on to it by itself.
        AnimatorTransition falls = When(PARAM_GROUNDED, "JumpLoop", 0.25f, isOn: false);
        // A jump runs through JumpStart, JumpLoop and JumpEnd to STATE_RUN. A slide runs through
        // SlideStart, SlideLoop and SlideEnd to STATE_CROUCH_IDLE, which passes on to STATE_RUN if
        // PARAM_CROUCH is off. Starts and ends last as long as their clips, while the loops wait
        // for a parameter.
        return new AnimatorLayer
        {
            Name = "Base",
            FromAnyState = [When(PARAM_JUMP, "JumpStart", 0.07f), When(PARAM_SLIDE, "SlideStart", 0.12f)],
            States =
            [
                Moving(STATE_RUN, upright, falls, When(PARAM_CROUCH, STATE_CROUCH_IDLE, 0.22f)),
                Moving(STATE_CROUCH_IDLE, Compass("Crouch", LegClips.Sneak, Speeds.crouchSpeedMult, LegClips.CrouchIdle()), falls,
                    When(PARAM_CROUCH, STATE_RUN, 0.22f, isOn: false)),
                State(LegClips.JumpStart(), Afterwards("JumpLoop", 0.1f)),
                State(LegClips.JumpLoop(), When(PARAM_GROUNDED, "JumpEnd", 0.06f)),
                State(LegClips.JumpEnd(), Afterwards(STATE_RUN, 0.15f)),
                State(LegClips.SlideStart(), Afterwards("SlideLoop", 0.1f)),
                State(LegClips.SlideLoop(), falls, When(PARAM_SLIDING, "SlideEnd", 0.08f, isOn: false)),
                State(LegClips.SlideEnd(), Afterwards(STATE_CROUCH_IDLE, 0.15f))
            ]
        };

        // The state takes its clip's name, so the clips from LegClips must be called just what the
        // transitions ask for.
        static AnimatorState State(AnimationClip clip, params AnimatorTransition[] ways) => new() { Name = clip.Name, Clip = clip, Transitions = [.. ways] };
    }

    /// <summary>Blend points: standing still in the middle, and around it a gait for each of eight directions, at its own velocity.</summary>
    private static List<BlendPoint> Compass(string prefix, Pace pace, float share, AnimationClip idle)
    {
        (string Name, float Degrees, float Speed)[] ways =
        [
            ("WalkFwd", 0, Speeds.forwardSpeed), ("WalkFwdRight", 45, Speeds.forwardSpeed), ("WalkFwdLeft", -45, Speeds.forwardSpeed),
            ("StrafeRight", 90, Speeds.sideSpeed), ("StrafeLeft", -90, Speeds.sideSpeed),
            ("WalkBwd", 180, Speeds.backSpeed), ("WalkBwdRight", 135, Speeds.backSpeed), ("WalkBwdLeft", -135, Speeds.backSpeed)
        ];
        // Degrees run clockwise from straight ahead, so X is strafe and Y is forward, as Moving
        // assigns them. With a share of 1, WalkFwdRight at 45 degrees lands at about (0.71, 0.71)
        // times forwardSpeed. Clip and point get the same velocity, so the stride fits the speed
        // at which the clip is chosen.
        return
        [
            new BlendPoint { Clip = idle },
            .. from way in ways
               let velocity = new Vector2(Sin(way.Degrees * Turn.ToRadians), Cos(way.Degrees * Turn.ToRadians)) * way.Speed * share
               select new BlendPoint { Clip = LegClips.Gait(prefix + way.Name, pace, velocity), At = velocity }
        ];
    }

    /// <summary>A state that blends gaits. Clips are stored for hips at a height of 1, and their steps are scaled likewise.</summary>
    private static AnimatorState Moving(string name, List<BlendPoint> gaits, params AnimatorTransition[] ways) =>
        new() { Name = name, Blend = gaits, BlendX = PARAM_STRAFE, BlendY = PARAM_FORWARD, KeepsPace = true, Speed = Skeleton.HipHeight, Transitions = [.. ways] };

    /// <summary>
    /// An action returns to Idle when its clip ends, and only from there does PARAM_RUN lead to
    /// Sprint, so an action finished on the run passes through Idle first.
    /// </summary>
    private static AnimatorLayer Arms(Dictionary<string, AnimationClip> clips) => new()
    {
        Name = "UpperBody",
        Mask = [nameof(HumanBone.Chest)],
        FromAnyState =
        [
            When(PARAM_WIELD, "Wield", 0.03f), When(PARAM_RELOAD, "Reload", 0.1f), When(PARAM_EMPTY_RELOAD, "EmptyReload", 0.1f), When(PARAM_FIRE, "Fire", 0.03f),
            When(PARAM_GRENADE, "Grenade", 0.1f)
        ],
        States =
        [
            new() { Name = "Idle", Clip = clips["BodyIdle"], Transitions = [When(PARAM_RUN, "Sprint", 0.25f)] },
            new() { Name = "Sprint", Clip = clips["Sprint"], Transitions = [When(PARAM_RUN, "Idle", 0.2f, isOn: false)] },
            Once("Fire", clips["BodyFire"], PARAM_FIRE_SPEED, PARAM_FIRE),
            Once("Reload", clips["BodyReload"], PARAM_RELOAD_SPEED, PARAM_RELOAD),
            Once("EmptyReload", clips["BodyEmptyReload"], PARAM_EMPTY_RELOAD_SPEED, PARAM_EMPTY_RELOAD),
            Once("Wield", clips["BodyWield"], "", PARAM_WIELD),
            Once("Grenade", clips["GrenadeThrow"], "", PARAM_GRENADE)
        ]
    };

    /// <summary>A state that plays its clip once. Its trigger restarts it while it still plays.</summary>
    private static AnimatorState Once(string name, AnimationClip clip, string speed, string trigger) =>
        new() { Name = name, Clip = clip, SpeedParameter = speed, Transitions = [When(trigger, name, 0.03f), Afterwards("Idle", 0.12f)] };

    /// <summary>
    /// Waits for a parameter, not for the end of the clip. With isOn false it makes the way back,
    /// as from Sprint to Idle once PARAM_RUN goes off.
    /// </summary>
    private static AnimatorTransition When(string parameter, string to, float seconds, bool isOn = true) =>
        new() { To = to, Duration = seconds, Conditions = [new AnimatorCondition { Parameter = parameter, Test = isOn ? AnimatorTest.IsOn : AnimatorTest.IsOff }] };

    /// <summary>
    /// ExitTime counts in lengths of the clip, so 1 leaves after one full play, with no condition.
    /// </summary>
    private static AnimatorTransition Afterwards(string to, float seconds) => new() { To = to, Duration = seconds, ExitTime = 1 };
}
