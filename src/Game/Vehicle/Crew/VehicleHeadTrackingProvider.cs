namespace Vantrel.Core;

/// <summary>Turns a commander's head: to where the gun aims while there is a fight, here and there when it has been quiet for a while.</summary>
public sealed class VehicleHeadTrackingProvider : Listener, IDisposable
{
    private const float RelaxTimeRequirement = 5;
    private const float MostYaw = 60, MostPitch = 20, LowestGlance = -10;
    private const float TurnRate = 2;

    private readonly VehicleInitSystem _vehicle;
    private readonly CharacterLookAtControl _lookAtControl;
    private float _relaxTime = RelaxTimeRequirement, _nextTargetTime;

    // Yaw and pitch.
    private Vector2 _currentHeadInput, _targetHeadInput;

    public VehicleHeadTrackingProvider(VehicleInitSystem vehicle, CharacterLookAtControl lookAtControl)
    {
        (_vehicle, _lookAtControl) = (vehicle, lookAtControl);
        Hear(vehicle.basePawn?.OnDamaged, _ => ExitRelax());
        Hear(vehicle.basePawn?.OnRicocheted, _ => ExitRelax());
        Hear(vehicle.basePawn?.OnNotBreakDowned, _ => ExitRelax());
        foreach (TankFire gun in vehicle.vehicleComponents.tankfireList)
        {
            Hear(gun.OnFired, (_, _) => ExitRelax());
            Hear(gun.OnDestroyed, _ => ExitRelax());
        }
    }

    public void ExitRelax() => _relaxTime = 0;

    public void OnTick(float dt)
    {
        _currentHeadInput = Vector2.Lerp(_currentHeadInput, _targetHeadInput, Math.Clamp(TurnRate * dt, 0, 1));
        _lookAtControl.SetHeadInput(_currentHeadInput.X, _currentHeadInput.Y);
    }

    public void OnLogicTick(float dt)
    {
        _relaxTime += dt;
        ObservedList<TankFire> guns = _vehicle.vehicleComponents.tankfireList;
        for (int i = 0; i < guns.Count; i++)
        {
            if (!guns[i].IsReloaded())
                ExitRelax();
        }

        if (_relaxTime <= RelaxTimeRequirement)
        {
            // Without a turret he looks ahead.
            Vector2 aim = _vehicle.vehicleComponents.mainTurretController is { } turret ? _lookAtControl.GetHeadInputFromWorld(turret.GetTargetPos()) : default;
            _targetHeadInput = Vector2.Clamp(aim, new Vector2(-MostYaw, -MostPitch), new Vector2(MostYaw, MostPitch));
        }
        else if (GameTime.Now >= _nextTargetTime)
        {
            _targetHeadInput = new Vector2(Rand.Looks.Range(-MostYaw, MostYaw), Rand.Looks.Range(LowestGlance, MostPitch));
            _nextTargetTime = GameTime.Now + Rand.Looks.Range(2f, 4f);
        }
    }

    public void Dispose() => EndHearing();
}
