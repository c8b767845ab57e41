/*
 * Plays through the first battle and the three editors with a touch screen or a gamepad alone.
 * Arrive has to come first in each test, as it sets the device and creates the hands that do the
 * tapping, and it ends in the garage, where the other steps begin. The steps tap what a player
 * would tap and wait with WaitFor, which also checks that the virtual cursor is there for the
 * gamepad and absent for touch. Where the devices work differently, the steps branch on the chosen
 * device. Both tests end by requiring that no error was logged.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.VehicleWorkshop;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

/// <summary>
/// A new player who has only a touch screen, or only a gamepad: from the start screen to the first battle, its reward and the editors.
/// </summary>
public sealed class WithoutMousePlaythroughTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.StartAsPlayer(3);
    /// <summary>
    /// Set in Arrive, so no step may be called before it.
    /// </summary>
    private OtherHands _hands = null!;
    private bool _isTouch;

    /// <summary>
    /// The view is looked up at each use, so none is kept from one visit to the garage to the next.
    /// </summary>
    private GaragePanel_ViewBinding Garage => _game.View<GaragePanel_ViewBinding>();
    private TankUIPanel_UIViewResource Hud => _game.Screen<TankUICtrl>().GetView()!;

    public void Dispose() => _game.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_first_battle_is_found_fought_and_left(bool isTouch)
    {
        Arrive(isTouch);
        ChooseDevice();
        _hands.Tap(Garage.StartBattleButton);
        WaitFor(UDocUIEnum.MODE_SELECT_PANEL);
        _hands.Tap(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[0]);
        WaitFor(UDocUIEnum.BATTLE_CONFIG);
        _hands.Tap(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        WaitFor(UDocUIEnum.CAPTURE_ZONE_PANEL);
        _hands.Tap(_game.View<CaptureZonePanel_ViewBinding>().DeployButton);
        // WaitFor would not do here, because it demands a cursor from a gamepad player, and there
        // is none while he drives.
        _game.RunUntil(() => BattleSteps.Player.IsAlive && _game.IsOpen<TankUICtrl>() && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 30);
        _game.Run(1);
        DriveAndFire();
        LookAtTeams();

        // Opens the menu, the settings within it, and returns.
        OpenMenu();
        GameModeMenu_ViewBinding menu = _game.View<GameModeMenu_ViewBinding>();
        _hands.Tap(menu.GraphicsButton);
        WaitFor(UDocUIEnum.GAME_SETTING_PANEL);
        _hands.Tap(_game.View<SettingPanel_ViewBinding>().CloseButton);
        _game.Run(0.5f);
        _hands.Tap(menu.ResumeButton);
        _game.RunUntil(() => !_game.IsSeen(menu.ResumeButton), atMostSeconds: 2);

        // Giving all zones to the player's team ends the battle by its own rules, without having
        // to fight it out.
        foreach (CaptureZoneInfo zone in CaptureZoneAPI.GetCaptureZoneInfos())
            zone.SetZoneStatus(1, GameDataManager.PlayerTeam, ECaptureStage.Own);
        _game.RunUntil(() => GameModeManager.Instance.IsBattleResulted, atMostSeconds: 2);
        _game.Run(0.5f);
        _hands.Tap(_game.View<GameModePanel_ViewBinding>().NextButton);
        // One reward is expected. If another followed, the wait for the garage would run out of
        // time.
        _hands.Tap(_game.WaitForReward().next);
        WaitForGarage();
        Assert.Empty(_game.Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Each_editor_is_entered_used_and_left(bool isTouch)
    {
        Arrive(isTouch);
        BuildTank();
        BuildMap();
        WriteCampaign();
        Assert.Empty(_game.Errors);
    }

    private void BuildTank()
    {
        _hands.Tap(Garage.TankWorkshopButton);
        WaitFor(UDocUIEnum.VEHICLE_WORKSHOP_UI);
        var mode = (VehicleDIYGameMode)GameModeManager.Instance.GetGameMode()!;
        VehicleWorkshopMainWindow_ViewBinding view = _game.View<VehicleWorkshopMainWindow_ViewBinding>();
        _game.RunUntil(() => _game.IsSeen(view.EquipOverlay), atMostSeconds: 5);
        // The buttons in the list share this name. A tap goes to a place on the screen, so one
        // that can be seen is needed.
        _hands.Tap(view.EquipList.GetLogicalDescendants().OfType<Button>().First(button => button.Name == "item-equip" && _game.IsSeen(button)));
        // One item was tapped, so exactly one binding must appear, and the editor must have
        // finished its work on it before the next tap.
        _game.RunUntil(() => mode.bindings.Length == 1 && !mode.IsBusy, atMostSeconds: 20);
        _game.Run(0.3f);
        _hands.Tap(view.ExitButton);
        Agree();
        WaitForGarage();
    }

    private void BuildMap()
    {
        _hands.Tap(Garage.MapWorkshopButton);
        WaitFor(UDocUIEnum.MAP_WORKSHOP_UI);
        var mode = (MapDIYGameMode)GameModeManager.Instance.GetGameMode()!;
        MapWorkshopMainWindow_ViewBinding view = _game.View<MapWorkshopMainWindow_ViewBinding>();
        _game.Run(0.5f);
        // The control is a toggle, so it is tapped only if the mode is off, or the tap would
        // switch it off.
        if (_isTouch && !view.MobileModeToggle.Value)
            _hands.Tap(view.MobileModeToggle);
        Control card = view.ProjGridScroll.GetLogicalDescendants().OfType<Border>().First(static border => border.Classes.Contains("mw-item"));
        // By touch, the card is chosen with one tap and placed with another. With the gamepad's
        // cursor it is dragged into the scene.
        if (_isTouch)
        {
            _hands.Tap(card);
            _hands.Tap(_game.MiddleOf(view.SceneView));
        }
        else
        {
            _hands.Drag(_game.MiddleOf(card), _game.MiddleOf(view.SceneView));
        }

        // This holds for both ways of placing, and shows that the item has reached the map itself.
        _game.RunUntil(() => mode.RegisteredItems.Count > 0, atMostSeconds: 10);
        _hands.Tap(view.ExitButton);
        Agree();
        WaitForGarage();
    }

    private void WriteCampaign()
    {
        _hands.Tap(Garage.StartBattleButton);
        WaitFor(UDocUIEnum.MODE_SELECT_PANEL);
        // The title is compared with the text of the current language, so the card is found
        // whichever language is set. It may lie outside the visible part of the list, hence the
        // scrolling before the tap.
        Control card = GarageVisit.Labels(_game.View<ModeSelectPanel_ViewBinding>().CardGrid, "card-title").First(static label => label.Text == LocalizationManager.Get("History"));
        card.BringIntoView();
        _hands.Tap(card);
        WaitFor(UDocUIEnum.BATTLE_CONFIG);
        _hands.Tap(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        WaitFor(UDocUIEnum.HISTORICAL_GAME_MODE);
        _game.Run(0.5f);
        HistoricalGameMode_ViewBinding view = _game.View<HistoricalGameMode_ViewBinding>();
        _hands.Tap(view.CampaignAdvancedModeButton);
        _hands.Tap(view.CampaignTimelineTabButton);
        // The campaign may have stages already, so the test compares with the count before the tap
        // and not with a fixed number.
        int stages = GameModeManager.Instance.GetGameMode<HistoricalGameMode>()!.CurCampaign.Get().stages.Count;
        _hands.Tap(view.AddCampaignStageButton);
        Assert.Equal(stages + 1, GameModeManager.Instance.GetGameMode<HistoricalGameMode>()!.CurCampaign.Get().stages.Count);
        _hands.Tap(view.ExitButton);
        Agree();
        WaitForGarage();
    }

    private void Arrive(bool isTouch)
    {
        // Stored first, since WaitFor and the other steps depend on it.
        _isTouch = isTouch;
        _hands = new OtherHands(_game, isTouch);
        _hands.PickUp();
        // Switched off before the garage is entered, so that the intro camera does not delay the
        // first taps there.
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        _hands.Tap(_game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        // The play button is of use once the runtime has loaded, which the offline login sets
        // going.
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 20);
        _hands.Tap(_game.View<LoginPanel_ViewBinding>().PlayButton);
        WaitForGarage();
    }

    /// <summary>A keyboard is connected as well, so the player has to switch the touch buttons on.</summary>
    private void ChooseDevice()
    {
        _hands.Tap(Garage.SettingButton);
        WaitFor(UDocUIEnum.GAME_SETTING_PANEL);
        SettingPanel_ViewBinding settings = _game.View<SettingPanel_ViewBinding>();
        _hands.Tap(settings.ControlTab);
        if (_isTouch)
        {
            // Each tap moves the picker on by one, until touch is chosen or four taps have been
            // made. The assertion below catches the case that it was not among them. The row is
            // looked up for every tap, in case the list has been rebuilt.
            for (int i = 0; i < 4 && !InputActionManager.IsTouchScreen(); i++)
                _hands.Tap(GarageVisit.Row(settings.Content, "InputDevice")!.Part<Button>("picker-next"));
            Assert.True(InputActionManager.IsTouchScreen());
        }

        Back(settings.CloseButton);
        Assert.False(BattleSteps.IsShown(UDocUIEnum.GAME_SETTING_PANEL));
    }

    private void DriveAndFire()
    {
        var tank = (VehicleInitSystem)BattleSteps.Player.Vehicle!;
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // The shot is recognised at the end by the gun no longer being loaded, so it has to be
        // loaded before.
        _game.RunUntil(gun.IsReloaded, atMostSeconds: 30);
        if (_isTouch)
        {
            // The finger stays 90 units from the middle of the stick until LetGo. The direction
            // does not matter, because the check below asks for speed alone.
            Vector2 stick = _game.MiddleOf(Hud.moveJoystick);
            _hands.Hold(stick, stick + new Vector2(0, 90));
        }
        else
        {
            // The HUD names the buttons of the current device.
            InputAction repair = InputActionManager.Instance.gameControl.Ground.RepairKit;
            Assert.Equal(repair.DisplayText("GamePad"), Hud.repairKitShortKey.Text);
            // Without the gamepad the label has to change to the keyboard's key, and back once it
            // is plugged in. The short runs give the HUD time to follow.
            _game.PullOutGamepad();
            _game.Run(0.3f);
            Assert.Equal(repair.DisplayText("Keyboard"), Hud.repairKitShortKey.Text);
            _game.PlugInGamepad();
            _game.Run(0.3f);
            Assert.Equal(repair.DisplayText("GamePad"), Hud.repairKitShortKey.Text);
            // The stick stays tilted until it is set back to 0 below, so the tank keeps
            // accelerating during the wait.
            _game.Tilt(GamepadAxis.LeftY, 1);
        }

        _game.RunUntil(() => tank.GetRigidbody()!.Velocity.Length() > 1, atMostSeconds: 10);
        if (_isTouch)
        {
            _hands.LetGo();
            _hands.Tap(Hud.fire01);
        }
        else
        {
            _game.Tilt(GamepadAxis.LeftY, 0);
            // The trigger is held for a tenth of a second so that frames pass while it is down,
            // and is then released.
            _game.Tilt(GamepadAxis.RightTrigger, 1);
            _game.Run(0.1f);
            _game.Tilt(GamepadAxis.RightTrigger, 0);
        }

        _game.RunUntil(() => !gun.IsReloaded(), atMostSeconds: 1);
    }

    /// <summary>While the camera has captured the pointer, a gamepad player has to request it.</summary>
    private void LookAtTeams()
    {
        GameModePanel_ViewBinding hud = _game.View<GameModePanel_ViewBinding>();
        // The first press brings up the cursor, without which the team button could not be tapped.
        // The second gives the pointer back to the camera, so that no cursor is left at the end.
        if (!_isTouch)
            _game.Press(GamepadButton.Select);
        _hands.Tap(hud.TeamButton);
        _game.Run(0.2f);
        Assert.True(_game.IsSeen(hud.TeamOverlay));
        _hands.Tap(hud.TeamCloseButton);
        _game.Run(0.5f);
        Assert.False(_game.IsSeen(hud.TeamOverlay));
        if (!_isTouch)
            _game.Press(GamepadButton.Select);
        _game.Run(0.1f);
        Assert.Null(VirtualCursorComponent.Shown);
    }

    private void OpenMenu()
    {
        if (_isTouch)
            _hands.Tap(_game.View<GameModePanel_ViewBinding>().MenuButton);
        else
            _game.Press(GamepadButton.Start);
        _game.Run(0.5f);
    }

    /// <summary>
    /// For the gamepad, the button that opens the menu in battle also closes the panel, so the
    /// close button is used by touch alone.
    /// </summary>
    private void Back(Button close)
    {
        if (_isTouch)
            _hands.Tap(close);
        else
            _game.Press(GamepadButton.Start);
        _game.Run(0.3f);
    }

    /// <summary>Confirms the dialog about unsaved work, if it is open.</summary>
    private void Agree()
    {
        // The dialog needs a moment to appear. If none does, there was nothing to confirm, and the
        // step ends without a failure.
        _game.Run(0.3f);
        GameDialog_ViewBinding dialog = _game.View<GameDialog_ViewBinding>();
        if (_game.IsSeen(dialog.ConfirmButton))
            _hands.Tap(dialog.ConfirmButton);
    }

    private void WaitForGarage()
    {
        WaitFor(UDocUIEnum.GARAGE_PANEL);
        // The panel can be open before the vehicle has arrived, so that is waited for separately.
        GarageVisit.WaitForVehicle(_game);
        _game.Run(0.5f);
    }

    /// <summary>Waits until a screen is open, on which a gamepad player has the cursor.</summary>
    private void WaitFor(UDocUIEnum screen)
    {
        // A screen can be open already beneath a loading screen, where it could not be tapped, so
        // both kinds of loading must be over too.
        _game.RunUntil(() => BattleSteps.IsShown(screen) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        _game.Run(0.2f);
        // The cursor must be there exactly when the player has a gamepad: for touch false is
        // compared with no cursor, for the gamepad true with one.
        Assert.Equal(!_isTouch, VirtualCursorComponent.Shown is not null);
    }
}
