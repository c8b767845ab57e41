using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The displays of the ground vehicle that the player drives. Each part looks after a few elements of the one template.</summary>
public sealed class TankUICtrl : CanvasGameComponent
{
    public VehicleInitSystem? vehicleInitSystem { get; set; }

    public TankUIPanel_UIViewResource? GetView() => ViewResource as TankUIPanel_UIViewResource;

    public override string GetLoadPath() => "tankuisystem.ui";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(TankUIPanel_UIViewResource);
    public override UiBand GetPanelSettings() => UiBand.Vehicle;

    public override void OnActivate()
    {
        vehicleInitSystem = BaseInitSystem.MainPlayer as VehicleInitSystem;
        KeepRoomForShells();

        AddChild<TankUICrosshairComponent>();
        AddChild<TankUIMainTankFireIndexComponent>();
        AddChild<TankUIReloadComponent>();
        AddChild<TankUICameraComponent>();
        AddChild<TankUIDamageStaticComponent>();
        AddChild<TankUIFireTargetComponet>();
        AddChild<TankUIMessageComponent>();
        AddChild<TankUIModuleComponent>();
        AddChild<TankUIStaticsComponent>();
        AddChild<TankUIConsumeItemComponent>();
        AddChild<TankUIActionUIComponent>();
        AddChild<TankUIReloadGroupUIComponent>();
        AddChild<TankUIWaterDrownComponent>();
        AddChild<TankUICrewComponent>();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        vehicleInitSystem = null;
    }

    /// <summary>The cards of the shells stand in the middle, and the other displays on both sides of them, however many there are.</summary>
    private void KeepRoomForShells()
    {
        Control space = UIViewResource.Find(Canvas.Root, "#trans_PixelMatch/BottomInfo/AmmoSpace")!;
        GetView()!.ammoList.SizeChanged += (_, e) => space.Width = e.NewSize.Width;
    }
}

/// <summary>A part of the displays of a ground vehicle.</summary>
public abstract class TankUIComponent : CanvasChildComponent
{
    protected TankUICtrl root => (TankUICtrl)RootUI;
    protected TankUIPanel_UIViewResource view { get; private set; } = null!;
    protected VehicleInitSystem vehicleInitSystem => root.vehicleInitSystem!;
    protected VehicleComponents Parts => vehicleInitSystem.vehicleComponents;
    protected VehicleCameraPlugin? playerCamera => Parts.playerCamera;
    protected IVehiclePawn? PawnPlayerController => Parts.baseVehiclePawn;

    public override void OnActivate() => view = root.GetView()!;

    public override void OnRecycled()
    {
        base.OnRecycled();
        view = null!;
    }

    /// <summary>Shows the key of a button, if the player wants to be told.</summary>
    protected static void ShowKey(TextBlock label, InputAction action)
    {
        label.IsVisible = CommonDataManager.Instance.GetControlSetting().InputGuidance == EToggleOption.opened;
        label.Text = action.GetCertainDisplayString();
    }
}
