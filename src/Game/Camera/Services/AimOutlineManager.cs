/*
 * Moves a single Outline component to the unit under the aim. UpdateAim works only between
 * BindView and UnbindView: it looks up the unit that belongs to the collider, checks it and passes
 * it to SetVehicle, which rebuilds the targets and switches the line. The last collider is
 * remembered, so an unchanged aim at a shown unit costs only the validity check.
 */
namespace Vantrel.Core;

/// <summary>Draws a red line around the enemy vehicle or aircraft under the player's aim, while it lives and the player's team sees it.</summary>
public sealed class AimOutlineManager : IManager<AimOutlineManager>
{
    private Outline _outlinable = null!;
    private Collider? _lastCollider;
    private bool _isViewBound;

    /// <summary>The unit to outline; null for none. Soldiers get no line.</summary>
    public BaseInitSystem? CurrentVehicle { get; private set; }

    public void BindView() => _isViewBound = true;

    public void UnbindView()
    {
        Clear();
        _isViewBound = false;
    }

    public void Clear()
    {
        _lastCollider = null;
        SetVehicle(null);
    }

    /// <param name="collider">The box of the enemy under the aim; null if there is none.</param>
    public void UpdateAim(Collider? collider)
    {
        if (!_isViewBound)
            return;

        if (!CommonDataManager.Instance.GetMiscSetting().isAimOutline.ToBool())
        {
            // The remembered collider may stay: with CurrentVehicle null, the next call after the
            // setting is switched on looks the unit up again.
            SetVehicle(null);
        }
        else if (collider != _lastCollider || CurrentVehicle is null)
        {
            // While no unit is shown, this runs at each call even for the same collider, so an
            // enemy that becomes visible under a still aim gets its line.
            _lastCollider = collider;
            SetVehicle(VehicleDetectionComponent.TryGet(collider, out VehicleDetectionComponent? box) && IsValidTarget(box.vehicle) ? box.vehicle : null);
        }
        else if (!IsValidTarget(CurrentVehicle))
        {
            SetVehicle(null);
        }
    }

    public void SetVehicle(BaseInitSystem? vehicle)
    {
        // Repeated calls with the same unit end here and do not rebuild the targets.
        if (vehicle == CurrentVehicle)
            return;

        CurrentVehicle = vehicle;
        _outlinable.Targets.Clear();
        if (vehicle is VehicleInitSystem tank)
        {
            AddTargets(tank.vehicleComponents.renderers);
            foreach (ChainRenderer links in tank.vehicleComponents.tracksControllers.SelectMany(static track => track.Renderers))
                _outlinable.Targets.Add(links.Transform);
        }
        else if (vehicle is FlightInitSystem aircraft)
        {
            AddTargets(aircraft.flightComponents.meshRenders);
        }

        if (!_outlinable.Exists())
            return;

        _outlinable.Viewer = vehicle is null ? null : CamManager.Instance.GetGameCamera();
        _outlinable.Enabled = vehicle is not null;
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        _outlinable = Scene.Create("AimOutline", Transform).Add<Outline>(static line => (line.Color, line.Enabled) = (new Color(1, 0, 0), false));
    }

    /// <summary>
    /// Without a VisionPlugin the comparison is null != false, which is true, so a living unit
    /// counts as visible.
    /// </summary>
    private static bool IsValidTarget(BaseInitSystem? vehicle) =>
        vehicle is { IsAlive: true } && VisionPlugin.Instance?.IsVisibleToTeam(vehicle, GameDataManager.PlayerTeam) != false;

    private void AddTargets(IEnumerable<MeshRenderer> renderers)
    {
        foreach (MeshRenderer renderer in renderers)
        {
            // Renderers whose object carries a BaseArmorMono are left out of the line.
            if (renderer.Exists() && renderer.Object.Get<BaseArmorMono>() is null)
                _outlinable.Targets.Add(renderer.Transform);
        }
    }
}
