namespace Vantrel.Engine;

/// <summary>
/// Pulls two bodies together when their anchors are further apart than allowed, and pushes them apart when they are too near.
/// It needs no solver, so the many small nodes of a belt cost next to nothing.
/// </summary>
public sealed class SpringJoint : Joint
{
    /// <summary>Newtons for each metre beyond the allowed distance.</summary>
    public float Spring = 10;

    /// <summary>Newtons for each metre a second.</summary>
    public float Damper = 0.2f;

    public float MinDistance;
    public float MaxDistance;

    private float _impulse;

    private protected override bool NeedsSolver => false;
    private protected override float Impulse => MathF.Abs(_impulse);

    /// <summary>
    /// Soft constraint (Catto, "Soft Constraints", 2011): implicit Euler, solved for the speed at the end of the sub-step. The spring stays
    /// stable, however stiff it is; with an explicit force, a stiff spring would not be.
    /// </summary>
    internal override void ApplySpring(float time)
    {
        _impulse = 0;
        Vector3 own = Body.LivePoint(Anchor);
        Vector3 other = ConnectedBody?.LivePoint(HeldPoint) ?? HeldPoint;
        Vector3 axis = own - other;
        float length = axis.Length();
        float excess = length > MaxDistance ? length - MaxDistance : length < MinDistance ? length - MinDistance : 0;
        if (excess == 0 || length < 1e-6f)
            return;

        axis /= length;
        float parting = Vector3.Dot(Body.LiveSpeedAt(own) - (ConnectedBody?.LiveSpeedAt(other) ?? Vector3.Zero), axis);
        float yield = Body.InverseEffectiveMassAt(own, axis) + (ConnectedBody?.InverseEffectiveMassAt(other, axis) ?? 0);
        _impulse = (Spring * (excess + parting * time) + Damper * parting) * time / (1 + (Damper * time + Spring * time * time) * yield);

        Body.ApplyImpulseAt(own, axis * -_impulse);
        ConnectedBody?.ApplyImpulseAt(other, axis * _impulse);
    }
}
