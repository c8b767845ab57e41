namespace Vantrel.Core;

/// <summary>One flight of a drone. Meanwhile its guns belong to the vehicle, and it may reveal enemies.</summary>
public sealed class WeaponSupportBuff(WeaponSupportInfo info, WeaponSupportVisualRig rig) : TimedIconBuff(info.duration)
{
    /// <summary>Seconds between two scans for enemies.</summary>
    private const float ScoutingInterval = 5;

    private readonly WeaponSupportMonoComponent _drone = rig.Component!;
    private readonly WeaponSupportSplineFollower _splineFollower = new();
    private VehicleInitSystem _vehicle = null!;
    private float _lastScoutingTime = float.NegativeInfinity;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        _vehicle = (VehicleInitSystem)receiver;
        _drone.Transform.SetPose(_vehicle.GetPlayerPosition(), Turn.Euler(0, Turn.Angles(_vehicle.GetRotation()).Y, 0));
        _drone.Object.Active = true;
        _splineFollower.Begin(_drone);
        rig.Join(_vehicle);
        TickManager.Instance.Tick.AddListener(Fly);
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        TickManager.Instance.Tick.RemoveListener(Fly);

        // If the player has selected a gun of the drone, select the main gun. Otherwise the gun before the drone's in the list would be selected.
        VehicleComponents parts = _vehicle.vehicleComponents;
        if (parts.mainTankFire is { } chosen && rig.FireMap.ContainsKey(chosen))
            parts.mainTankFireIndex.Set(0);
        rig.Leave(_vehicle);
        if (_drone.Exists())
            _drone.Object.Active = false;
    }

    public override void OnQuarterTick(float deltaTime, out bool isDisposed)
    {
        isDisposed = false;
        if (info.isScouting && GameTime.Now - _lastScoutingTime > ScoutingInterval)
            Scout();
    }

    private void Fly()
    {
        if (_drone.Exists())
            _splineFollower.Step(_drone);
    }

    private void Scout()
    {
        _lastScoutingTime = GameTime.Now;
        Vector3 eye = (_drone.visualModel ?? _drone.Object).Transform.Position;
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            if (box.vehicle is not { IsAlive: true } enemy || enemy.OwnerTeam == _vehicle.OwnerTeam)
                continue;

            Vector3 position = enemy.GetPlayerPosition();
            if (Vector3.Distance(eye, position) <= info.maxScoutingDistance && !Physics.Linecast(eye, position, SceneLayers.EnvironmentMasks))
                enemy.GetIdentity()?.Show(info.scoutSpottingDuration);
        }
    }
}
