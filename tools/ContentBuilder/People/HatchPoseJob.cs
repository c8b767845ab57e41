namespace Vantrel.ContentBuilder;

/// <summary>Makes the clips of a person in a hatch and in the showcase, and the controllers that choose among them.</summary>
public sealed class HatchPoseJob : ContentJob
{
    /// <summary>Height of a hatch's rim above the node at which the game places the person.</summary>
    public const float RimAboveSlot = 0.45f;

    private const string Controller = "hatchvrmanimationcontroller";
    private const float BreathSeconds = 4, LeanDegrees = 15;
    private const int KeysInBreath = 12;

    private static readonly (string Name, Vector2 At)[] Leans = [("", new(0, 0)), ("Left", new(-1, 0)), ("Right", new(1, 0)), ("Back", new(0, -1)), ("Forward", new(0, 1))];

    public override string Name => "people/hatch";
    public override int Version => 2;
    public override float TypicalSeconds => 0.1f;

    public override void Build(JobOutput output)
    {
        AnimatorState[] states =
        [
            State("Stand", new Stance(Sunk: 0.01f, Bow: 3, Arms: 52, Elbows: 70), Way("Duck", 1.1f, ("IsClosed", true)), Way("Sit", 0.7f, ("IsSit", true))),
            State("Sit", new Stance(Sunk: 0.3f, Bow: 5, Arms: 62, Elbows: 115), Way("Duck", 0.9f, ("IsClosed", true)), Way("Stand", 0.7f, ("IsSit", false))),
            State("Duck", new Stance(Sunk: 0.73f, Bow: 26, Arms: 76, Elbows: 105), Way("Stand", 1.1f, ("IsSit", false)), Way("Sit", 0.9f, ("IsClosed", false)))
        ];
        var controller = new AnimatorController
        {
            Name = Controller,
            Parameters =
            [
                new() { Name = "LeanX" }, new() { Name = "LeanY" },
                new() { Name = "IsSit", Kind = AnimatorParameterKind.Bool }, new() { Name = "IsClosed", Kind = AnimatorParameterKind.Bool }
            ],
            Layers = [new AnimatorLayer { Name = "Body", States = [.. states] }]
        };

        Write(controller, output);

        AnimationClip idle = Clip("Idle", new Stance(Sunk: 0.004f, Bow: 0, Arms: 76, Elbows: 16), Vector2.Zero);
        Write(new AnimatorController
        {
            Name = "showcasevrmanimationcontroller",
            Layers = [new AnimatorLayer { Name = "Body", States = [new AnimatorState { Name = "Idle", Clip = idle }] }]
        }, output);
    }

    private static void Write(AnimatorController controller, JobOutput output) => output.Write($"BuiltInRes/core/{controller.Name}.controller", ClipBundle.Pack(controller));

    private static AnimatorTransition Way(string to, float seconds, (string Parameter, bool IsOn) when) =>
        new() { To = to, Duration = seconds, Conditions = [new AnimatorCondition { Parameter = when.Parameter, Test = when.IsOn ? AnimatorTest.IsOn : AnimatorTest.IsOff }] };

    /// <summary>A state for a stance. The lower the person stands in the hatch, the less room there is to lean.</summary>
    private static AnimatorState State(string name, Stance stance, params AnimatorTransition[] ways) => new()
    {
        Name = name,
        BlendX = "LeanX",
        BlendY = "LeanY",
        Blend = [.. Leans.Select(lean => new BlendPoint { At = lean.At, Clip = Clip(name + lean.Name, stance, lean.At * LeanDegrees * (1 - stance.Sunk * 1.2f)) })],
        Transitions = [.. ways]
    };

    private static AnimationClip Clip(string name, Stance stance, Vector2 lean)
    {
        float[] times = [.. Enumerable.Range(0, KeysInBreath + 1).Select(key => key * BreathSeconds / KeysInBreath)];
        Dictionary<HumanBone, Vector3>[] poses = [.. times.Select(time => Pose(stance, lean, Sin(time / BreathSeconds * Tau)))];

        // The hips go back as far as the head goes forward, so that it stays below the lid.
        var hips = new Vector3(0, Skeleton.HipHeight - stance.Sunk, -0.5f * Sin(stance.Bow * Turn.ToRadians)) / Skeleton.HipHeight;
        return new AnimationClip(name, BreathSeconds)
        {
            Loops = true,
            Nodes = [.. poses[0].Keys.Select(bone => new NodeTrack(Skeleton.PathOf(Skeleton.NumberOf(bone)))
            {
                Position = bone == HumanBone.Hips ? new Keyframes<Vector3>([0], [hips]) : null,
                Rotation = poses.All(pose => pose[bone] == poses[0][bone])
                    ? new Keyframes<Quaternion>([0], [Turn.Euler(poses[0][bone])])
                    : new Keyframes<Quaternion>(times, [.. poses.Select(pose => Turn.Euler(pose[bone]))])
            })]
        };
    }

    /// <summary>Rotations of the bones, in degrees about X, Y and Z.</summary>
    private static Dictionary<HumanBone, Vector3> Pose(Stance stance, Vector2 lean, float breath)
    {
        float thighs = Acos(1 - stance.Sunk / Skeleton.LegLength) * Turn.ToDegrees;
        var bend = new Vector3((stance.Bow + lean.Y) / 2, 0, -lean.X / 2);
        return new Dictionary<HumanBone, Vector3>
        {
            [HumanBone.Hips] = default,
            [HumanBone.Spine] = bend + new Vector3(breath * 0.5f, 0, 0),
            [HumanBone.Chest] = bend - new Vector3(breath * 1.1f, 0, 0),
            [HumanBone.LeftUpperArm] = new(0, 0, stance.Arms),
            [HumanBone.RightUpperArm] = new(0, 0, -stance.Arms),
            [HumanBone.LeftLowerArm] = new(40, stance.Elbows, 0),
            [HumanBone.RightLowerArm] = new(40, -stance.Elbows, 0),
            [HumanBone.LeftUpperLeg] = new(-thighs, 0, 0),
            [HumanBone.RightUpperLeg] = new(-thighs, 0, 0),
            [HumanBone.LeftLowerLeg] = new(2 * thighs, 0, 0),
            [HumanBone.RightLowerLeg] = new(2 * thighs, 0, 0),
            [HumanBone.LeftFoot] = new(-thighs, 0, 0),
            [HumanBone.RightFoot] = new(-thighs, 0, 0)
        };
    }

    /// <param name="Sunk">Metres by which the hips are lower than upright.</param>
    /// <param name="Bow">Degrees by which the trunk bends forward.</param>
    /// <param name="Arms">Degrees by which the arms hang.</param>
    /// <param name="Elbows">Degrees by which the elbows are bent.</param>
    private sealed record Stance(float Sunk, float Bow, float Arms, float Elbows);
}
