/*
 * Sets up the vehicle HUD and hands its elements to child components. OnActivate first finds the
 * player's vehicle, then links the shell list to the space kept for it, then decides whether the
 * touch controls show, and last adds the components. This class updates nothing per frame itself;
 * after activation the sole work left here is the handler for the width of the shell list.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>HUD of the ground vehicle or ship that the player drives. Each component manages a few elements of the shared template.</summary>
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
        // Null if the main player is not a VehicleInitSystem. Assigned before the children are
        // added, so that the property is already set when they start.
        vehicleInitSystem = BaseInitSystem.MainPlayer as VehicleInitSystem;
        KeepRoomForShells();

        // Set before the children are added, because TankUIMobileCameraComponent reads this
        // visibility and leaves its sliders alone while the touch controls are hidden.
        GetView()!.android.IsVisible = InputActionManager.IsTouchScreen() || GameDataManager.IsMobileTrailerMode;
        AddChild<TankUIMobileAimComponent>();
        AddChild<TankUIMobileCameraComponent>();
        AddChild<TankUIMobileFireComponent>();
        AddChild<TankUIMobileInputComponent>();
        AddChild<TankUICrosshairComponent>();
        AddChild<TankUIEnergyFireComponent>();
        AddChild<TankUIMainTankFireIndexComponent>();
        AddChild<TankUIReloadComponent>();
        AddChild<TankUIInBattleConfigComponent>();
        AddChild<TankUICameraComponent>();
        AddChild<TankUIDamageStaticComponent>();
        AddChild<TankUIFireTargetComponet>();
        AddChild<TankUIMechComponet>();
        AddChild<TankUIMessageComponent>();
        AddChild<TankUIModuleComponent>();
        AddChild<TankUISPGComponent>();
        AddChild<TankUIStaticsComponent>();
        AddChild<TankUIStrvComponent>();
        AddChild<TankUIConsumeItemComponent>();
        AddChild<TankUIFollowBulletUIComponent>();
        AddChild<TankUIFireButtonGroupUIComponent>();
        AddChild<TankUIActionUIComponent>();
        AddChild<TankUIReloadGroupUIComponent>();
        AddChild<TankUITrailerComponent>();
        AddChild<TankUIWaterDrownComponent>();
        AddChild<TankUICrewComponent>();
        AddChild<TankUISkillComponent>();
        AddChild<TankUISightComponent>();
    }

    /// <summary>Reserves space for the shell cards in the centre, as their number varies. The other elements stand on both sides.</summary>
    private void KeepRoomForShells()
    {
        Control space = UIViewResource.Find(Canvas.Root, "#trans_PixelMatch/BottomInfo/AmmoSpace")!;
        // The spacer copies the width of the list whenever that changes: a list that grows from
        // 180 to 240 makes the spacer 240 wide too.
        GetView()!.ammoList.SizeChanged += (_, e) => space.Width = e.NewSize.Width;
    }
}
