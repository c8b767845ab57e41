namespace Vantrel.Core;

/// <summary>What the player of a ground vehicle needs as long as they look out of it: setting the range by hand or by the crew.</summary>
public sealed class VehicleCameraHudPresenter(VehicleInitSystem vehicle) : ICameraHudPresenter
{
    private GunElevationController? _range;

    private VehicleComponents Parts => vehicle.vehicleComponents;

    public void Activate()
    {
        if (_range is not null || Parts.mainCamera is not { } camera)
            return;

        _range = camera.Object.Add<GunElevationController>(range =>
        {
            range.TurretControllers = Parts.turretControllerList;
            range.FireCrossEffect = Parts.vehicleFireCrossEffect;
        });
        Parts.mainTankFireIndex.OnValueChanged += HandleMainGunChanged;
        foreach (TankFire gun in Parts.tankfireList)
            gun.OnToggleBulletID.AddListener(HandleShellChanged);
        TakeShell();
    }

    public void Deactivate()
    {
        if (_range is null)
            return;

        if (_range.IsAlive())
            _range.Remove();
        _range = null;
        Parts.mainTankFireIndex.OnValueChanged -= HandleMainGunChanged;
        foreach (TankFire gun in Parts.tankfireList)
            gun.OnToggleBulletID.RemoveListener(HandleShellChanged);
    }

    private void HandleMainGunChanged(int before, int now) => TakeShell();
    private void HandleShellChanged(IBaseFireSystem gun, int shell) => TakeShell();

    /// <summary>Every shell falls differently.</summary>
    private void TakeShell()
    {
        if (Parts.mainTankFire?.currentBullet is not { } shell)
            return;

        _range!.Velocity = shell.velocity;
        _range.Gravity = shell.GetGravityDamper();
        _range.Drag = shell.GetDrag();
    }
}
