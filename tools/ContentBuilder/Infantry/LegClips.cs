namespace Vantrel.ContentBuilder;

/// <summary>A way to move on foot.</summary>
/// <param name="Seconds">Duration of two steps.</param>
/// <param name="Stance">The share of that time for which a foot is on the ground.</param>
/// <param name="Height">Height of the hips.</param>
/// <param name="Bob">Metres by which the hips sink onto each foot.</param>
/// <param name="Lift">Height of a foot on its way forward.</param>
/// <param name="Lean">Forward lean of the trunk, in degrees.</param>
/// <param name="Swing">Degrees by which the shoulders turn against the steps.</param>
public sealed record Pace(float Seconds, float Stance, float Height, float Bob, float Lift, float Lean, float Swing);

/// <summary>
/// Animation clips of soldiers for all bones below the chest. The spine faces ahead in all of them, but for a slight swing, so that any clip of the
/// arms fits on top. The left foot is down at the beginning of every gait and the right one in the middle, so that gaits can be mixed.
/// </summary>
public static class LegClips
{
    public static readonly Pace Jog = new(0.66f, 0.29f, 0.885f, 0.026f, 0.24f, 9, 4);
    public static readonly Pace Dash = new(0.58f, 0.225f, 0.875f, 0.026f, 0.42f, 25, 9);
    public static readonly Pace Sneak = new(0.76f, 0.44f, 0.6f, 0.012f, 0.12f, 38, 3);

    /// <summary>Offset from the ball of a foot, over which the foot rolls, to the ankle.</summary>
    private static readonly Vector3 BallToAnkle = new(0, 0.08f, -0.13f);

    /// <param name="velocity">Velocity to the right and forwards. A foot on the ground moves back at just this speed.</param>
    public static AnimationClip Gait(string name, Pace pace, Vector2 velocity) => SkeletonPose.BakeClip(name, pace.Seconds, loops: true, phase => Stride(pace, velocity, phase));

    public static SkeletonPose Stride(Pace pace, Vector2 velocity, float phase)
    {
        Vector3 way = Vector3.Normalize(new Vector3(velocity.X, 0, velocity.Y));
        float step = velocity.Length() * pace.Seconds * pace.Stance, ahead = Math.Clamp(way.Z + 0.45f, 0, 1), swing = Sin(phase * Tau), sway = Cos(phase * Tau);

        // The hips turn towards the direction of movement, or away from it when the soldier walks backwards.
        float heading = way.X * (way.Z < -0.1f ? -28 : 42);
        var hips = new RigidTransform(new Vector3(-0.014f * sway, pace.Height - pace.Bob * Cos(2 * phase * Tau), -0.002f * pace.Lean),
            pace.Lean * 0.8f, heading - 7 * swing, -2.5f * sway);
        SkeletonPose pose = new SkeletonPose().Hips(hips).Set(HumanBone.Spine, Turn.Euler(pace.Lean + 1.5f * Cos(2 * phase * Tau), pace.Swing * swing, sway));
        foreach (int side in (int[])[-1, 1])
        {
            // Phase of this foot: 0 when it comes down, up to 1.
            float round = (phase + pace.Stance / 2 + (side < 0 ? 0 : 0.5f)) % 1;
            (float along, float height, float pitch) = round < pace.Stance ? Down(round / pace.Stance) : InTheAir((round - pace.Stance) / (1 - pace.Stance));
            Vector3 lane = Vector3.Transform(new Vector3(side * 0.085f, 0, 0.03f), Turn.Euler(0, heading * 1.5f, 0));
            float toes = heading * 1.2f + side * 5;
            pose.Leg(side, OnBall(lane + way * along + Vector3.UnitY * height, float.Lerp(18, pitch, ahead), toes), Knee(toes));
        }

        return pose;

        (float, float, float) Down(float share) => (step * (0.5f - share), 0, 50 * Pow(Max(0, share - 0.3f) / 0.7f, 1.6f));

        // The foot trails behind, heel up, before it is swung forward; and it is drawn back a little before it lands.
        (float, float, float) InTheAir(float share)
        {
            float trailing = Min(1.5f, (1 - pace.Stance) / pace.Stance) * share * (1 - share) * (1 - 2 * share);
            float height = pace.Lift * float.Lerp(0.5f, 1, ahead) * Max(0, Sin(PI * Pow(share, 0.72f))) * (1.15f - 0.45f * share);
            float pitch = 50 * (1 - Noise.SmoothStep(0.3f, 0.85f, share)) + pace.Lift * 110 * Sin(PI * Min(1, share / 0.6f)) - 14 * Sin(PI * Math.Clamp(share * 3.3f - 2.3f, 0, 1));
            return (step * (Noise.SmoothStep(0, 1, share) - 0.5f - trailing), height, pitch);
        }
    }

    /// <summary>
    /// The clip lasts as long as the gait with which it is blended: otherwise, feet would slide in slow steps. The clips of the arms contain the
    /// breathing.
    /// </summary>
    public static AnimationClip StandIdle() => SkeletonPose.BakeClip("StandIdle", Jog.Seconds, loops: true, _ => Standing.Pose());

    public static AnimationClip CrouchIdle() => SkeletonPose.BakeClip("CrouchIdle", Sneak.Seconds, loops: true, _ => Kneeling.Pose());

    public static AnimationClip JumpStart() => Passing("JumpStart", 0.3f, Springing, Stretched, Tucked);

    public static AnimationClip JumpLoop() => SkeletonPose.BakeClip("JumpLoop", 1, loops: true, phase => Stand.Between(Tucked, Falling, 0.5f - 0.5f * Cos(phase * Tau)).Pose());

    public static AnimationClip JumpEnd() => Passing("JumpEnd", 0.35f, Falling, Springing, Standing);

    public static AnimationClip SlideStart() => Passing("SlideStart", 0.25f, Springing, Sliding);

    public static AnimationClip SlideLoop() => SkeletonPose.BakeClip("SlideLoop", 1.2f, loops: true,
        phase => (Sliding with { Hips = Sliding.Hips.Moved(0, 0.006f * Sin(phase * 7 * Tau), 0) }).Pose());

    public static AnimationClip SlideEnd() => Passing("SlideEnd", 0.3f, Sliding, Kneeling);

    private static Stand Standing => new(new(new Vector3(0, 0.925f, -0.02f), 4, 22), 6, OnBall(new(-0.1f, 0, 0.27f), 0, 8), OnBall(new(0.24f, 0, -0.07f), 0, 48));
    private static Stand Kneeling => new(new(new Vector3(0.01f, 0.45f, -0.1f), 20, 24), 36, OnBall(new(-0.1f, 0, 0.36f), 0, 6), OnBall(new(0.1f, 0.01f, -0.24f), 72, 26));
    private static Stand Springing => new(new(new Vector3(0, 0.78f, -0.05f), 18, 8), 18, OnBall(new(-0.11f, 0, 0.22f), 0, 0), OnBall(new(0.13f, 0, 0), 15, 14));
    private static Stand Stretched => new(new(new Vector3(0, 0.97f, 0), 2, 6), 4, OnBall(new(-0.1f, 0.2f, 0.24f), 25, 0), OnBall(new(0.11f, 0, -0.1f), 55, 8));
    private static Stand Tucked => new(new(new Vector3(0, 0.94f, -0.02f), 8, 8), 10, OnBall(new(-0.11f, 0.36f, 0.28f), 18, -4), OnBall(new(0.12f, 0.25f, -0.22f), 62, 12));
    private static Stand Falling => new(new(new Vector3(0, 0.94f, -0.02f), 6, 8), 8, OnBall(new(-0.12f, 0.1f, 0.27f), 16, -4), OnBall(new(0.13f, 0.1f, -0.08f), 42, 12));
    private static Stand Sliding => new(new(new Vector3(0, 0.2f, -0.08f), -42, 14, -8), -28, new(new Vector3(-0.13f, 0.09f, 0.7f), -48),
        new(new Vector3(0.06f, 0.08f, 0.24f), 20, 30, 60));

    private static RigidTransform OnBall(Vector3 ball, float pitch, float yaw) => new RigidTransform(ball, pitch, yaw) * new RigidTransform(BallToAnkle);

    private static Vector3 Knee(float yaw) => Vector3.Transform(new Vector3(0, 0.25f, 1), Turn.Euler(0, yaw, 0));

    private static AnimationClip Passing(string name, float seconds, params Stand[] stands) => SkeletonPose.BakeClip(name, seconds, loops: false, share =>
    {
        float at = share * (stands.Length - 1);
        int from = Math.Min((int)at, stands.Length - 2);
        return Stand.Between(stands[from], stands[from + 1], Noise.SmoothStep(0, 1, at - from)).Pose();
    });

    /// <summary>A pose that is no gait: the hips, the forward lean of the trunk in degrees, and the ankles.</summary>
    private sealed record Stand(RigidTransform Hips, float Lean, RigidTransform Left, RigidTransform Right)
    {
        public static Stand Between(Stand a, Stand b, float share) =>
            new(RigidTransform.Between(a.Hips, b.Hips, share), float.Lerp(a.Lean, b.Lean, share), RigidTransform.Between(a.Left, b.Left, share),
                RigidTransform.Between(a.Right, b.Right, share));

        public SkeletonPose Pose() => new SkeletonPose().Hips(Hips).Set(HumanBone.Spine, Turn.Euler(Lean, 0, 0)).Leg(-1, Left, KneeOver(Left)).Leg(1, Right, KneeOver(Right));

        private static Vector3 KneeOver(RigidTransform ankle) => Knee(Turn.Angles(ankle.Rotation).Y + Turn.Angles(ankle.Rotation).Z);
    }
}
