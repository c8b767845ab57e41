/*
 * Watches the tilt of a vehicle on each quarter tick and turns it upright once its time overturned
 * adds up to the limit.
 */
namespace Vantrel.Core;

/// <summary>Rights a vehicle that has lain on its roof or side for ten seconds in all.</summary>
public sealed class VehicleAntiRollBuff : IBuffCaster, IRecycleBuffCaster, IQuarterTickBuff
{
    private const float SettleTimeout = 10;
    private const float OverturnedAngle = 90;

    private RigidBody? _body;
    /// <summary>
    /// Upright time does not reset this: six seconds overturned, a recovery and four more seconds
    /// trigger the righting.
    /// </summary>
    private float _rollTimer;

    public bool IsMultipleCoff => false;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    public string GetBuffDisplayName() => LocalizationManager.Get("VehicleRollCheckerBuff");
    public void ApplyBuff(IBuffReceiver receiver) => _body = (receiver as VehicleInitSystem)?.GetRigidbody();
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }

    public void OnQuarterTick(float deltaTime)
    {
        // Measures the angle between the world's up and the vehicle's own; exactly 90 degrees
        // already counts as overturned.
        if (_body is null || Turn.Between(Vector3.UnitY, Vector3.Transform(Vector3.UnitY, _body.Rotation)) < OverturnedAngle)
            return;

        _rollTimer += deltaTime;
        if (_rollTimer < SettleTimeout)
            return;

        _rollTimer = 0;
        // Clears only the Z angle, so the other two are kept.
        _body.Rotation = Turn.Euler(Turn.Angles(_body.Rotation) with { Z = 0 });
    }

    public void OnRecycled()
    {
        _body = null;
        _rollTimer = 0;
    }
}
