/*
 * Moves its object around a circle of radius 4 about the place where it was created, computed from
 * the game time, with one lap in about 25 s.
 */
using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Drawing;

/// <summary>Drives in a small circle, without physics.</summary>
internal sealed class CircleDrive : SceneComponent
{
    public float Phase;
    private Vector3 _home;

    protected override void OnCreated() => _home = Transform.Position;

    protected override void OnFrame(float dt)
    {
        float angle = GameTime.Now * 0.25f + Phase;
        (float sin, float cos) = MathF.SinCos(angle);
        // The extra quarter turn makes the object face along the circle, not outwards.
        Transform.SetPose(_home + new Vector3(sin, 0, cos) * 4, Quaternion.CreateFromAxisAngle(Vector3.UnitY, angle + MathF.PI / 2));
    }
}
