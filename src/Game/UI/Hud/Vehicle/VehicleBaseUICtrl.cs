namespace Vantrel.Core;

/// <summary>Common HUD of all units: hits, buffs, modules, kits. Starts with the unit that the player controls when the screen opens.</summary>
public sealed class VehicleBaseUICtrl : CanvasGameComponent
{
    public BaseInitSystem? baseInitSystem { get; private set; }

    public VehicleBaseUIPanel_UIViewResource? GetView() => ViewResource as VehicleBaseUIPanel_UIViewResource;

    public override string GetLoadPath() => "vehiclebase.ui";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(VehicleBaseUIPanel_UIViewResource);
    public override UiBand GetPanelSettings() => UiBand.Vehicle;
    public override void OnActivate() => SetVehicle(BaseInitSystem.MainPlayer is { IsDestroyed: false } vehicle ? vehicle : null);

    /// <summary>Shows another unit; null shows none.</summary>
    public void SetVehicle(BaseInitSystem? vehicle)
    {
        if (vehicle == baseInitSystem)
            return;

        RemoveChildren();
        baseInitSystem = vehicle;
        if (vehicle is null)
            return;

        bool isOwn = vehicle.IsLocalPlayer();
        if (isOwn)
        {
            AddChild<VehicleBaseAbandonVehicleComponent>();
            AddChild<VehicleBaseGodMode>();
            AddChild<VehicleBaseATGMComponent>();
            AddChild<VehicleBaseBombPredictComponent>();
            AddChild<VehicleBasePredictPointComponent>();
            AddChild<VehicleBaseTacticActionComponent>();
        }

        AddChild<VehicleBaseInfoComponent>();
        AddChild<VehicleBaseIndicatorComponent>();
        AddChild<VehicleBaseBuffComponent>();
        if (isOwn)
            AddChild<VehicleBaseNumericalKeyComponent>();
        AddChild<VehicleBaseDamageComponent>();
        if (isOwn)
            AddChild<VehicleBaseSmokeComponent>();
        if (!GameDataManager.IsModuleMode)
            return;

        if (isOwn && vehicle is not FPS.ArmyInitSystem)
        {
            AddChild<VehicleBaseModuleManualRepairComponent>();
            AddChild<VehicleBaseSubstituteCrewComponent>();
        }

        AddChild<VehicleBaseModuleComponent>();
    }
}

/// <summary>Part of the common HUD.</summary>
public abstract class VehicleBaseComponent : CanvasChildComponent
{
    protected VehicleBaseUICtrl ctrl => (VehicleBaseUICtrl)RootUI;
    protected BaseInitSystem Vehicle => ctrl.baseInitSystem!;
    protected VehicleBaseUIPanel_UIViewResource view => (VehicleBaseUIPanel_UIViewResource)RootUI.ViewResource;

    /// <summary>Centres a marker on a point of the world. Returns its position in pixels, or null if the point is not in front of a camera.</summary>
    protected static Vector2? PlaceMarkerAt(Avalonia.Controls.Control mark, Vector3 point)
    {
        Vector2? position = CamManager.Instance.GetGameCamera()?.WorldToScreen(point) is { Z: > 0 } seen ? seen.AsVector2() : null;
        CanvasMark.Place(mark, position ?? CanvasMark.Parked);
        return position;
    }
}
