/*
 * Puts a GunElevationController on the main camera's object and shows the sight overlay in
 * Activate; Deactivate undoes both. A non-null _range marks the displays as on, so repeated calls
 * do nothing. The overlay gets this object as its source, whose part properties read the vehicle's
 * components afresh at each access.
 */
namespace Vantrel.Core;

/// <summary>Displays of the camera of a ground vehicle or ship: the gun sight, and setting the range by hand or by the crew.</summary>
public sealed class VehicleCameraHudPresenter(VehicleInitSystem vehicle) : ICameraHudPresenter, ISightOverlaySource
{
    private GunElevationController? _range;

    /// <summary>The gun elevation for the range, kept while the displays are off.</summary>
    private float _fireAngle;

    public event Action<int, int>? MainFireChanged
    {
        add => Parts.mainTankFireIndex.OnValueChanged += value;
        remove => Parts.mainTankFireIndex.OnValueChanged -= value;
    }

    public Camera? OutputCamera => Parts.mainCamera;
    public VehicleCameraPlugin? CameraController => Parts.playerCamera;
    public TankFire? MainFire => Parts.mainTankFire;
    public IReadOnlyList<TankFire> TankFires => Parts.tankfireList;
    public VehicleFireCrossEffect? FireCrossEffect => Parts.vehicleFireCrossEffect;
    public GunElevationController? Elevation => _range;

    private VehicleComponents Parts => vehicle.vehicleComponents;

    public void Activate()
    {
        // Without a main camera _range stays null, so a later call can still succeed.
        if (_range is not null || Parts.mainCamera is not { } camera)
            return;

        _range = camera.Object.Add<GunElevationController>(range =>
        {
            // Evaluated at each call, so it follows changes of main gun and shell.
            range.Shell = () => Parts.mainTankFire is { } gun ? gun.GetBulletAtIndex(gun.currentBulletId) : null;
            range.TurretControllers = Parts.turretControllerList;
            range.FireCrossEffect = Parts.vehicleFireCrossEffect;
            range.SetAngle(_fireAngle);
        });
        UDocUIManager.Instance.ShowGameComponentUI<SightOverlayCtrl>(UDocUIEnum.SIGHT_OVERLAY, sight => sight.Setup(this));
    }

    public void Deactivate()
    {
        if (_range is null)
            return;

        if (UDocUIManager.IsValid)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.SIGHT_OVERLAY);
        _fireAngle = _range.FireAngle;
        // The component can be gone before this; _range is cleared regardless, or the next
        // Activate would return early.
        if (_range.Exists())
            _range.Remove();
        _range = null;
    }
}
