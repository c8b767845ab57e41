/*
 * Chooses a head direction in OnLogicTick and turns the head smoothly towards it in OnTick. Both
 * share _targetHeadInput, while _relaxTime decides between aiming and glancing about. Events of
 * the pawn and the guns set that timer back to zero through ExitRelax, as can other classes.
 */
namespace Vantrel.Core;

/// <summary>Turns a commander's head: to the gun's target during a fight, and in random directions when it has been quiet for a while.</summary>
public sealed class VehicleHeadTrackingProvider : Listener, IDisposable
{
    private const float RelaxTimeRequirement = 5;
    private const float MaxYawDegrees = 60, MaxPitchDegrees = 20, MinGlancePitchDegrees = -10;
    private const float TurnRate = 2;

    private readonly VehicleInitSystem _vehicle;
    private readonly CharacterLookAtControl _lookAtControl;
    /// <summary>
    /// Starts at the threshold, so with loaded guns the first logic tick already exceeds it and the
    /// commander begins by glancing about.
    /// </summary>
    private float _relaxTime = RelaxTimeRequirement, _nextTargetTime;

    // Yaw and pitch of the head, in degrees.
    private Vector2 _currentHeadInput, _targetHeadInput;

    public VehicleHeadTrackingProvider(VehicleInitSystem vehicle, CharacterLookAtControl lookAtControl)
    {
        (_vehicle, _lookAtControl) = (vehicle, lookAtControl);
        Listen(vehicle.basePawn?.OnDamaged, _ => ExitRelax());
        Listen(vehicle.basePawn?.OnRicocheted, _ => ExitRelax());
        Listen(vehicle.basePawn?.OnNotBreakDowned, _ => ExitRelax());
        // Subscribes to the guns listed at construction, whereas OnLogicTick reads the list anew.
        foreach (TankFire gun in vehicle.vehicleComponents.tankfireList)
        {
            Listen(gun.OnFired, (_, _) => ExitRelax());
            Listen(gun.OnDestroyed, _ => ExitRelax());
        }
    }

    public void ExitRelax() => _relaxTime = 0;

    public void OnTick(float dt)
    {
        // Covers a share of the remaining angle: 3.2% at a dt of 0.016. The clamp stops a frame
        // longer than 0.5 from overshooting the target.
        _currentHeadInput = Vector2.Lerp(_currentHeadInput, _targetHeadInput, Math.Clamp(TurnRate * dt, 0, 1));
        _lookAtControl.SetHeadInput(_currentHeadInput.X, _currentHeadInput.Y);
    }

    public void OnLogicTick(float dt)
    {
        _relaxTime += dt;
        ObservedList<TankFire> guns = _vehicle.vehicleComponents.tankfireList;
        for (int i = 0; i < guns.Count; i++)
        {
            // A reloading gun holds the timer at zero, so the quiet time only starts once all guns
            // are loaded.
            if (!guns[i].IsReloaded())
                ExitRelax();
        }

        if (_relaxTime <= RelaxTimeRequirement)
        {
            // Without a turret, look ahead.
            Vector2 aim = _vehicle.vehicleComponents.mainTurretController is { } turret ? _lookAtControl.GetHeadInputFromWorld(turret.GetTargetPos()) : default;
            // A target at a yaw of 150 degrees gives 60, so the head stops at its limit.
            _targetHeadInput = Vector2.Clamp(aim, new Vector2(-MaxYawDegrees, -MaxPitchDegrees), new Vector2(MaxYawDegrees, MaxPitchDegrees));
        }
        else if (GameTime.Now >= _nextTargetTime)
        {
            _targetHeadInput = new Vector2(Rand.Cosmetic.Range(-MaxYawDegrees, MaxYawDegrees), Rand.Cosmetic.Range(MinGlancePitchDegrees, MaxPitchDegrees));
            _nextTargetTime = GameTime.Now + Rand.Cosmetic.Range(2f, 4f);
        }
    }

    public void Dispose() => StopAllListening();
}
