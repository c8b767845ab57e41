/*
 * Checks the plain arithmetic behind weapon slots and overlays: offsets in a bone's canonical
 * frame, compensation for scale, and easing curves.
 */
using System.Numerics;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Infantry.Pose;

public sealed class SlotValueTests
{
    [Fact]
    public void A_canonical_offset_means_the_same_place_whatever_the_axes_and_the_size_of_a_bone()
    {
        using var host = new SceneHost(new StepClock());
        Transform bone = Scene.Create("hand").Transform;
        Quaternion rest = Turn.Euler(20, 130, -70), posed = Turn.Euler(0, 90, 0);
        (bone.Rotation, bone.LocalScale) = (posed * rest, new Vector3(2));
        var frame = new HumanoidBoneFrame(bone, rest);
        // The pose turns Z into X, while the rest rotation and the scale of 2 must cancel out.
        Assert.InRange(Vector3.Distance(new Vector3(0.3f, 0, 0), bone.ToWorld(frame.LocalPosition(new Vector3(0, 0, 0.3f)))), 0, 1e-5f);
        // Divides axis by axis, 2 / 2 = 1 and 3 / 1 = 3; a scale of 0 gives 0, not infinity.
        Assert.Equal(new Vector3(1, 0, 3), HumanoidBoneFrame.ScaleCompensated(new Vector3(2, 5, 3), new Vector3(2, 0, 1)));
    }

    /// <summary>
    /// Shares outside 0 to 1 are clamped. EaseInOut at 0.25 is 3 * 0.0625 - 2 * 0.015625 = 0.15625.
    /// </summary>
    [Theory]
    [InlineData(EEaseType.Linear, 1.5f, 1)]
    [InlineData(EEaseType.EaseIn, 0.5f, 0.25f)]
    [InlineData(EEaseType.EaseOut, 0.5f, 0.75f)]
    [InlineData(EEaseType.EaseInOut, 0.25f, 0.15625f)]
    [InlineData(EEaseType.Hold, 0.99f, 0)]
    [InlineData(EEaseType.Overshoot, -1, 0)]
    [InlineData(EEaseType.Overshoot, 0.5f, 1.0877f)]
    public void Eases_of_overlays(EEaseType ease, float share, float expected) => Assert.Equal(expected, EaseUtil.Evaluate(ease, share), 1e-4f);
}
