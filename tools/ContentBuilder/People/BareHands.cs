using static Vantrel.ContentBuilder.SdfShapes;

namespace Vantrel.ContentBuilder;

/// <summary>Hands that are closed around a weapon. They are modelled like the right hand at rest: along X from the wrist, palm down.</summary>
public static class BareHands
{
    /// <summary>The middle of the grip that the fist holds.</summary>
    public static readonly Vector3 Hollow = new(0.078f, -0.031f, 0);

    /// <summary>Grips lean forward: offset of a finger for each metre that it is nearer to the thumb.</summary>
    private const float Rake = 0.28f;

    /// <summary>Both hands, in the pose in which the skin is made.</summary>
    public static Sdf Pair()
    {
        Sdf right = AtWrist(Hand(CapsuleChain(0.0088f, new(0.094f, 0, 0.031f), new(0.13f, -0.006f, 0.036f), new(0.147f, -0.026f, 0.036f), new(0.142f, -0.044f, 0.035f)), gap: 0));
        Sdf left = AtWrist(Hand(Finger(0.031f, 0.97f, gap: 0.005f), gap: 0.005f));
        return p => p.X > 0 ? right(p) : left(p with { X = -p.X });

        static Sdf AtWrist(Sdf hand) => hand.Turned(new(0, 0, -Skeleton.ArmsDown)).Moved(Skeleton.OnArm(Skeleton.UpperArm + Skeleton.LowerArm));
    }

    /// <param name="gap">Distance by which the hand is more open than around a pistol's grip.</param>
    private static Sdf Hand(Sdf index, float gap)
    {
        Sdf palm = SmoothUnion(0.016f,
            TaperedCapsule(new(-0.06f, 0, 0), new(0, 0, 0), 0.028f, 0.0235f),
            RoundedBox(new(0.05f, -0.001f, 0), new(0.046f, 0.0135f, 0.039f), 0.013f),
            TaperedCapsule(new(0.016f, -0.01f, 0.014f), new(0.04f, -0.038f - gap / 2, 0.034f), 0.018f, 0.0125f));
        Sdf thumb = CapsuleChain(0.0102f, new(0.04f, -0.038f - gap / 2, 0.034f), new(0.064f - gap * 2, -0.057f - gap, 0.042f + gap * 1.5f),
            new(0.09f - gap * 4, -0.059f - gap, 0.038f + gap * 4.5f));
        return SmoothUnion(0.004f, palm, thumb, index, Finger(0.0105f, 1, gap), Finger(-0.0095f, 0.95f, gap), Finger(-0.029f, 0.8f, gap));
    }

    private static Sdf Finger(float z, float length, float gap)
    {
        var knuckle = new Vector3(0.086f + z * Rake, 0, z);
        Vector3[] joints = [default, new(0.029f + gap, -0.024f, 0), new(0.018f + gap * 2, -0.053f - gap / 2, 0), new(-0.005f + gap * 2.5f, -0.06f - gap * 1.5f, 0)];
        return SmoothUnion(0.004f, Sphere(knuckle, 0.0115f), CapsuleChain(0.009f, [.. joints.Select(joint => knuckle + joint * length)]));
    }
}
