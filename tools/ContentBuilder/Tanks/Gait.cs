namespace Vantrel.ContentBuilder;

/// <summary>Position of a limb's upper joint, and the limb's rotation from hanging straight down.</summary>
public readonly record struct LimbPose(Vector3 Joint, Quaternion Turn)
{
    public Matrix4x4 Matrix => Matrix4x4.CreateFromQuaternion(Turn) * Matrices.At(Joint);
}

/// <summary>
/// Animates the legs of a walker. Steps are solved by IK from the path of the body: a foot on the ground stays where it is in the world, and the knee
/// follows.
/// </summary>
public sealed class Gait(LegsFile legs)
{
    /// <summary>The animation track that holds the root motion of the walker.</summary>
    public const string MotionNode = "Motion";
    public const string StepEvent = "WalkSound";

    /// <summary>Speed backwards, as a fraction of the speed forwards.</summary>
    public const float ReverseShare = 0.5f;

    private const int Keys = 40;

    /// <summary>Fractions of the leg's length: how high a foot is lifted, and half of how far the body dips with each step.</summary>
    private const float Lift = 0.14f, Dip = 0.035f;

    private float Length => legs.Thigh.Length + legs.Shin.Length;

    /// <summary>Thigh, shin and foot of one side at rest.</summary>
    public LimbPose[] Standing(int side) => SolveTwoBoneIk(side, Vector3.Zero, Home(side), 0, 0);

    /// <summary>A clip of two steps, or of standing still if the walker neither walks nor turns.</summary>
    /// <param name="speed">Metres a second.</param>
    /// <param name="turn">Degrees a second.</param>
    /// <param name="seconds">Duration of both steps; the same for all clips that are blended.</param>
    public AnimationClip Walk(string name, Tank tank, float speed, float turn, float seconds)
    {
        float effort = speed == 0 && turn == 0 ? 0 : 1;
        NodeTrack motion = Track(MotionNode, seconds, phase => new LimbPose(Way(phase * seconds), Heading(phase * seconds)));
        return new AnimationClip(name, seconds)
        {
            Loops = true,
            Nodes = [motion, .. Tracks(tank, seconds, Body, Leg)],
            Events = effort > 0 ? [new ClipEvent(0, StepEvent), new ClipEvent(seconds / 2, StepEvent)] : []
        };

        Quaternion Heading(float time) => Turn.Euler(0, turn * time, 0);

        Vector3 Way(float time) => turn == 0
            ? Vector3.UnitZ * (speed * time)
            : new Vector3(1 - Cos(turn * time * Matrices.Degree), 0, Sin(turn * time * Matrices.Degree)) * (speed / (turn * Matrices.Degree));

        // The body is lowest when the legs are farthest apart, and leans over the foot that carries it.
        Vector3 Body(float phase) => new Vector3(-0.5f * Sin(phase * Tau), -1 - Cos(2 * phase * Tau), 0) * (effort * Dip * Length);

        LimbPose[] Leg(int side, float phase)
        {
            float own = (phase + (side < 0 ? 0 : 0.5f)) % 1, swing = Max(0, own * 2 - 1);

            // On the ground the foot passes its rest position half way through; in the air it catches up, leaving and arriving at rest.
            float time = (0.25f - own + Noise.SmoothStep(0, 1, swing)) * seconds;
            Vector3 ankle = Way(time) + Vector3.Transform(Home(side), Heading(time)) + Vector3.UnitY * (effort * Lift * Length * Sin(swing * PI));
            return SolveTwoBoneIk(side, Body(phase), ankle, turn * time, effort * 14 * Sin(swing * Tau));
        }
    }

    /// <summary>Blends from one pose to another. The body sinks and the feet trail by fractions of the leg's length.</summary>
    public AnimationClip Bend(string name, Tank tank, float seconds, Func<float, (float Crouch, float Trail)> at)
    {
        return new AnimationClip(name, seconds) { Nodes = [.. Tracks(tank, seconds, Body, Leg)] };

        Vector3 Body(float phase) => Vector3.UnitY * (-at(phase).Crouch * Length);

        LimbPose[] Leg(int side, float phase)
        {
            float trail = at(phase).Trail;
            return SolveTwoBoneIk(side, Body(phase), Home(side) + new Vector3(0, 0.6f + side * 0.2f, -1 + side * 0.25f) * (trail * Length), 0, trail * 130);
        }
    }

    private Vector3 Home(int side) => new(side * legs.Hip.X, legs.Foot.Length, legs.Hip.Z);

    /// <summary>Two-bone IK: bends a leg so that it ends at the ankle, as far as it reaches.</summary>
    private LimbPose[] SolveTwoBoneIk(int side, Vector3 body, Vector3 ankle, float heading, float toesDown)
    {
        float thigh = legs.Thigh.Length, shin = legs.Shin.Length;
        Vector3 hip = legs.Hip * new Vector3(side, 1, 1) + body, down = Vector3.Normalize(ankle - hip);
        float span = Min(Vector3.Distance(ankle, hip), Length * 0.999f), along = (thigh * thigh - shin * shin + span * span) / (2 * span);
        Vector3 across = Vector3.Transform(Vector3.UnitX, Turn.Euler(0, heading, 0)), ahead = Vector3.Normalize(Vector3.Cross(down, across));
        Vector3 knee = hip + down * along + ahead * (Sqrt(Max(0, thigh * thigh - along * along)) * (legs.Backwards ? -1 : 1));
        return [Limb(hip, knee), Limb(knee, hip + down * span), new LimbPose(hip + down * span, Turn.Euler(toesDown, heading, 0))];

        LimbPose Limb(Vector3 from, Vector3 to) => new(from, Turn.Look(Vector3.Cross(to - from, across), from - to));
    }

    /// <summary>All limbs hang from the root, not from each other: a planted foot then stays planted when clips are blended.</summary>
    private IEnumerable<NodeTrack> Tracks(Tank tank, float seconds, Func<float, Vector3> body, Func<int, float, LimbPose[]> leg)
    {
        float[] times = Times(seconds);
        yield return new NodeTrack("MainBody") { Position = new Keyframes<Vector3>(times, [.. times.Select(time => body(time / seconds))]) };
        yield return new NodeTrack("TurretSceneNode") { Position = new Keyframes<Vector3>(times, [.. times.Select(time => tank.Main.Ring + body(time / seconds))]) };
        foreach ((int number, (Section limb, _)) in tank.Limbs.Index())
        {
            int side = number < 3 ? -1 : 1;
            Quaternion rest = Quaternion.Conjugate(Standing(side)[number % 3].Turn);
            yield return Track(limb.Name, seconds, phase => leg(side, phase)[number % 3] is var pose ? pose with { Turn = pose.Turn * rest } : default);
        }
    }

    private static float[] Times(float seconds) => [.. Enumerable.Range(0, Keys + 1).Select(key => key * seconds / Keys)];

    private static NodeTrack Track(string node, float seconds, Func<float, LimbPose> at)
    {
        LimbPose[] poses = [.. Enumerable.Range(0, Keys + 1).Select(key => at(key / (float)Keys))];
        return new NodeTrack(node)
        {
            Position = new Keyframes<Vector3>(Times(seconds), [.. poses.Select(pose => pose.Joint)]),
            Rotation = new Keyframes<Quaternion>(Times(seconds), [.. poses.Select(pose => pose.Turn)])
        };
    }
}
