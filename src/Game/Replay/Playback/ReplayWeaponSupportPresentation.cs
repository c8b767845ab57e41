/*
 * Shows the drone while the weapon support buff is active. TrySetup starts loading in the
 * background, so buff and model may come in either order; whichever is later triggers Activate.
 * Activation places the drone, joins its guns and turrets to the vehicle, lends its aim providers
 * to the driver and follows the spline on each global tick. Deactivate undoes this and also runs
 * on disposal.
 */
namespace Vantrel.Core.Replay;

/// <summary>
/// The drone of a weapon support. While it flies, its guns and turrets are part of the vehicle, so that
/// recorded shots and aims apply to them.
/// </summary>
public sealed class ReplayWeaponSupportPresentation : IReplaySkillPresentation
{
    private readonly WeaponSupportVisualRig _visualRig = new();
    private readonly WeaponSupportSplineFollower _splineFollower = new();
    /// <summary>
    /// Filled once after loading, but in the driver's list only while the drone is active.
    /// </summary>
    private readonly List<ReplayTurretAimProvider> _aimProviders = [];
    private VehicleInitSystem _vehicle = null!;
    private ReplayTankPawnDriver _driver = null!;
    private WeaponSupportMonoComponent? _com;
    private bool _isActive;

    /// <summary>Whether the drone has to fly as soon as it is loaded: the buff may come before.</summary>
    private bool _pendingActive;

    /// <summary>
    /// False means that the vehicle has no such skill configuration, and nothing is loaded. True
    /// means only that loading has begun.
    /// </summary>
    public bool TrySetup(
        VehicleInitSystem vehicle, ReplayTankPawnDriver driver, string commanderCrewGuid, IReadOnlyList<int> commanderSkillIndices,
        ReplaySkillConfigResolver configResolver)
    {
        if (configResolver.Resolve<WeaponSupportSkillConfig>(vehicle, commanderCrewGuid, commanderSkillIndices) is not { } config)
            return false;

        (_vehicle, _driver) = (vehicle, driver);
        LoadAsync(config).Forget("Loading the drone of a replay");
        return true;
    }

    public void OnBuffState(EBuffTypeId type, bool isActive)
    {
        if (type != EBuffTypeId.WeaponSupport)
            return;

        // Stored before Activate, which returns without effect while the model is loading;
        // LoadAsync reads the flag when it is done.
        _pendingActive = isActive;
        if (isActive)
            Activate();
        else
            Deactivate();
    }

    public void Dispose()
    {
        // Must come first, as it still needs the rig and the component that are given up below.
        Deactivate();
        _visualRig.Dispose();
        _com = null;
    }

    private async Task LoadAsync(WeaponSupportSkillConfig config)
    {
        await _visualRig.Load(config, _vehicle);
        if (_visualRig.Component is null)
            return;

        _com = _visualRig.Component;
        foreach (TankFire gun in _visualRig.FireMap.Keys)
            gun.isFakeFire = gun.isReplay = true;
        foreach (TurretController turret in _visualRig.TurretMap.Keys)
        {
            var aim = new ReplayTurretAimProvider();
            turret.AddTargetProvider(aim);
            _aimProviders.Add(aim);
        }

        if (_pendingActive)
            Activate();
    }

    private void Activate()
    {
        // A repeated start is ignored; otherwise providers and the tick listener would be added
        // twice.
        if (_isActive || _com is not { } drone || _vehicle.GetBotPoint() is not { } point)
            return;

        _isActive = true;
        // Keeps only the Y angle, so a tilted point does not tilt the drone.
        drone.Transform.SetPose(point.Position, Turn.Euler(0, Turn.Angles(point.Rotation).Y, 0));
        _visualRig.Join(_vehicle);
        _aimProviders.ForEach(_driver.AppendAimProvider);
        _splineFollower.Begin(drone);
        drone.Object.Active = true;
        TickManager.Instance.Tick.AddListener(OnTick);
    }

    private void Deactivate()
    {
        // Lets Dispose follow a normal end of the buff without leaving the vehicle twice.
        if (!_isActive)
            return;

        _isActive = false;
        TickManager.Instance.Tick.RemoveListener(OnTick);
        // Vehicle and drone may already be destroyed, so each is checked, while the listener and
        // providers are removed regardless.
        if (_vehicle.Exists())
            _visualRig.Leave(_vehicle);
        _aimProviders.ForEach(_driver.RemoveAimProvider);
        if (_com.Exists())
            _com.Object.Active = false;
    }

    private void OnTick()
    {
        if (_com.Exists())
            _splineFollower.Step(_com);
    }
}
