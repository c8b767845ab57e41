/*
 * Drives the play field's editor through mouse, keys and panel buttons in a headless battle. The
 * constructor starts a fight on river-valley, opens the editor and keeps the two plugins that the
 * tests query, so a test begins with the editor already on screen. The tests then pause, place,
 * drag, kill or leave by way of the panel, and read the outcome from shared game state such as
 * GameTime.Scale, the gizmo and the list of spawned bots. Pausing sets the time scale to 0, while
 * Game.Run goes on handling input and frames.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.Buff;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode.Commander;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.UI.Hud;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;
using static Vantrel.Tests.GameMode.Commander.CommanderSteps;

namespace Vantrel.Tests.GameMode;

public sealed class PlayFieldEditorTests : ModeTests
{
    private readonly PlayFieldEditorPlugin _editor;
    private readonly BotSpawnPlugin _bots;

    public PlayFieldEditorTests()
    {
        PlayFieldGameMode mode = FightOn("river-valley", new PlayFieldGameMode());
        (_editor, _bots) = (mode.GetPlugin<PlayFieldEditorPlugin>()!, mode.GetPlugin<BotSpawnPlugin>()!);
        Game.Run(4);
        Game.Hold(Key.LeftAlt);
        Game.ScrollAndClick(Game.View<PlayFieldPanel_ViewBinding>().FreeEditButton);
        Game.LetGo(Key.LeftAlt);
        // The panel is awaited before a test may use it; the further second lets the view settle,
        // since the tests turn world positions into screen points.
        Game.RunUntil(() => IsShown(UDocUIEnum.PLAYFIELD_EDITOR_PANEL), atMostSeconds: 5);
        Game.Run(1);
    }

    private PlayFieldEditorPanel_ViewBinding Panel => Game.View<PlayFieldEditorPanel_ViewBinding>();

    [Fact]
    public void While_time_stands_a_tank_is_placed_dragged_onto_a_slope_and_aimed_and_then_it_fires()
    {
        Game.Click(Panel.EditorPauseButton);
        Assert.Equal((0f, "Resume"), (GameTime.Scale, Panel.EditorPauseButton.Content));
        // Takes mesh centroids whose ground tilts between 7 and 11 and keeps the one with the
        // greatest FindBorder result. The tilt must exceed the tolerance of 3 used after the drag,
        // or a tank left upright would pass as aligned.
        Vector3 slope = NavMeshGraph.Instance!.Centroids.Select(Ground).Where(static place => Turn.Between(NormalAt(place), Vector3.UnitY) is > 7 and < 11)
            .MaxBy(static place => NavMeshGraph.Instance.FindBorder(place, 40, out _));
        // The camera is placed above the slope first, because the later clicks go through OnScreen
        // and need these places in view.
        _editor.FreeCamSystem!.CameraController!.MoveTo(slope + Vector3.UnitY * 20);
        _editor.FreeCamSystem.CameraController.SetOrbit(0, 70);
        Game.Run(0.5f);

        Game.Click(Panel.EditorVehiclePickButton);
        BattleConfig_ViewBinding picker = Game.View<BattleConfig_ViewBinding>();
        picker.VehiclePickerSearchField.Text = "T-34-85";
        Game.Run(1);
        Game.Click(picker.VehiclePickerGrid.GetLogicalDescendants().OfType<Border>().First(card => card.Classes.Contains("vehicle") && Game.IsSeen(card)));
        Game.Click(Panel.EditorPlaceButton);
        // The tank is put 12 units beside the slope, which leaves a distance to drag it.
        Game.Click(OnScreen(Ground(slope + new Vector3(12, 0, 0))));
        // The pattern demands exactly one bot, and a living one, so a tank must finish loading
        // although time stands.
        Game.RunUntil(() => _bots.SpawnedBots is [{ IsAlive: true }], atMostSeconds: 10);
        var tank = (VehicleInitSystem)_bots.SpawnedBots[0].Vehicle!;

        Game.Press(Key.Digit1);
        Game.Click(OnScreen(tank.GetPosition() + Vector3.UnitY));
        Assert.True(Game.IsSeen(Panel.EditorFireButton) && TransformGizmoManager.Instance.IsShown);
        Vector3 grab = TransformGizmoManager.Instance.Target!.Position;
        // Keeps the offset between gizmo and tank. If the gizmo sits 1 above the tank's position,
        // the pointer is released 1 above the slope, and the tank itself arrives at the slope.
        Game.Drag(OnScreen(grab), OnScreen(slope + grab - tank.GetPosition()));
        Assert.InRange(Vector3.Distance(tank.GetPosition(), slope), 0.3f, 2);
        Assert.InRange(Turn.Between(Vector3.Transform(Vector3.UnitY, tank.GetRotation()), NormalAt(slope)), 0, 3);

        // The unit can be selected at its new position, though no physics step has run since the drag.
        Game.Run(0.5f);
        // The tank stood here before the drag. If the click still hit it there, the fire button
        // would stay visible.
        Game.Click(OnScreen(Ground(slope + new Vector3(12, 0, 0))));
        Assert.False(Game.IsSeen(Panel.EditorFireButton));
        Game.Click(OnScreen(tank.GetPosition() + Vector3.UnitY));
        Vector3 mark = Ground(slope + new Vector3(-18, 0, 4));
        Game.Click(Panel.EditorFaceButton);
        Game.Click(OnScreen(mark));
        // The order to face the mark leaves a single sign in the world layer; it has to vanish
        // with the bot at the end.
        Assert.Single(Panel.EditorWorldLayer.Children);

        Game.Click(Panel.EditorPauseButton);
        Game.Run(12);
        // The tank may turn towards the mark but must not drive there, as the mark lies more than
        // 18 units away.
        Assert.InRange(Vector3.Distance(tank.GetPosition(), slope), 0, 3);
        Transform muzzle = tank.vehicleComponents.mainTankFire!.GetFFPoint()!;
        // Height is removed from both vectors, so only the heading counts and the gun's elevation
        // cannot fail the check.
        Assert.InRange(Turn.Between(muzzle.Forward with { Y = 0 }, (mark - muzzle.Position) with { Y = 0 }), 0, 5);
        Game.Click(OnScreen(tank.GetPosition() + Vector3.UnitY));
        Game.Click(Panel.EditorFireButton);
        // A gun that is no longer loaded is the proof that the shot went off.
        Assert.False(tank.vehicleComponents.mainTankFire.IsReloaded());

        // The key must delete nothing while the menu is open, since the player would not see it.
        Game.Press(Key.Escape);
        Game.Run(0.5f);
        Game.Press(Key.Delete);
        Assert.Single(_bots.SpawnedBots);
        Game.Press(Key.Escape);
        Game.Press(Key.Delete);
        Game.Run(0.1f);
        Assert.Equal((0, 0), (_bots.SpawnedBots.Count, Panel.EditorWorldLayer.Children.Count));
        Assert.Empty(Game.Errors);

        // Casts from 1 above the place to 1 below it and against terrain only, so a tank standing
        // there is not hit. A miss counts as level ground, which the slope filter rejects.
        static Vector3 NormalAt(Vector3 place) => Physics.Raycast(place + Vector3.UnitY, -Vector3.UnitY, out RayHit hit, 2, 1 << SceneLayers.TerrainLayer) ? hit.Normal : Vector3.UnitY;
    }

    [Fact]
    public void Who_flies_past_a_wall_while_time_stands_sees_the_tank_behind_it()
    {
        Vector3 place = Player.Vehicle!.GetPosition(), aloft = place + Vector3.UnitY * 60;
        FreeCamera flyer = _editor.FreeCamSystem!.CameraController!;
        OfflineBotBattlePlayer bot = _bots.SpawnBotNear(TestField.Info("t34_85"), Ground(place - Vector3.UnitZ * 80), Quaternion.Identity, GameDataManager.PlayerTeam, aiAttack: false);
        Game.RunUntil(() => bot.IsAlive, atMostSeconds: 10);
        flyer.MoveTo(aloft);
        flyer.SetOrbit(180, 25);
        // The wall stands 3 units from the camera, towards the bot. The later move of 8 to the
        // side is more than its width of 6, so the view becomes free.
        HudField.Block(SceneLayers.BuildingLayer, flyer.CameraTransform.Position - Vector3.UnitZ * 3, new Vector3(6, 12, 1));
        // The bot has to vanish first; otherwise its being drawn later would prove nothing about
        // the move.
        Game.RunUntil(() => !IsDrawn(), atMostSeconds: 6);

        Game.Click(Panel.EditorPauseButton);
        flyer.MoveTo(aloft + Vector3.UnitX * 8);
        Game.Run(1);
        // Visibility must be worked out anew although the game clock stands at 0.
        Assert.True(GameTime.Scale == 0 && IsDrawn());

        bool IsDrawn() => bot.Vehicle!.Entity!.Get<VehicleDynamicVisibleManageAttachment>()!.IsVisible;
    }

    [Fact]
    public void The_own_vehicle_can_be_inspected_but_not_deleted_and_is_given_back_with_time_running()
    {
        Game.Click(Panel.EditorPauseButton);
        Game.Click(OnScreen(Player.Vehicle!.GetPosition() + Vector3.UnitY));
        Assert.False(Panel.EditorDeleteButton.IsEnabled);
        Game.Click(Panel.EditorArmorButton);
        Game.RunUntil(() => IsShown(UDocUIEnum.ARMOR_PANEL), atMostSeconds: 5);
        Game.Run(0.1f);
        Assert.Equal((false, false), (TransformGizmoManager.Instance.IsShown, Game.IsSeen(Panel.EditorPalette)));

        Game.Press(Key.Escape);
        Game.Click(Panel.EditorExitButton);
        Game.Run(1);
        // The editor is left while paused, so the exit itself has to set the scale back to 1, hand
        // the vehicle over and hide the gizmo.
        Assert.Equal((1f, true, true, false), (GameTime.Scale, Player.Vehicle.IsLocalPlayer(), Game.IsSeen(Game.View<PlayFieldPanel_ViewBinding>().FreeEditButton), TransformGizmoManager.Instance.IsShown));
        Assert.True(MouseLockManager.Instance.GetIsLock());

        Game.ClickFreely(Game.View<PlayFieldPanel_ViewBinding>().FastReloadToggle);
        // Entered a second time with fast reload switched on: the toggle disappears from view, but
        // the buff it gave must stay on the vehicle.
        _editor.EnterEditor();
        Game.Run(1);
        Assert.False(Game.IsSeen(Game.View<PlayFieldPanel_ViewBinding>().FastReloadToggle));
        Assert.NotNull(Player.Vehicle.VehicleBuffContainer!.GetBuff<ReloadSpeedBuff>());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Who_dies_meanwhile_is_asked_for_the_next_vehicle_when_the_editor_closes()
    {
        Player.Kill();
        // PlayFieldTests expects the pick panel within 6 seconds of a death. After 8 seconds its
        // absence shows that the editor holds it back.
        Game.Run(8);
        Assert.False(IsShown(UDocUIEnum.VEHICLE_PICK_PANEL));
        Game.Click(Panel.EditorExitButton);
        Game.Deploy();
        Game.RunUntil(() => Player.IsAlive, atMostSeconds: 10);
        Game.Run(5);
        // The free camera must have let go of its output, or the eye would not follow the new
        // vehicle.
        Assert.Null(_editor.FreeCamSystem!.OutputCamera);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, Player.Vehicle!.GetPosition()), 0, 30);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Leaving_the_mode_in_the_middle_of_a_paused_drag_leaves_nothing_behind()
    {
        Game.Click(Panel.EditorPauseButton);
        Game.Click(OnScreen(Player.Vehicle!.GetPosition() + Vector3.UnitY));
        Vector2 grab = OnScreen(TransformGizmoManager.Instance.Target!.Position);
        Game.Point(grab);
        // Only the press is sent, so the drag is still going on when the mode ends.
        Game.Send(new InputEvent(InputEventKind.MouseDown) { Position = grab });
        Assert.True(TransformGizmoManager.Instance.IsDragging);
        GameModeManager.Instance.ExitGameMode();
        // The release arrives after the mode is gone and must neither raise an error nor revive
        // the drag.
        Game.Send(new InputEvent(InputEventKind.MouseUp) { Position = grab });
        Game.GoOnToGarage();
        Game.Run(1);
        Assert.Equal((1f, 0, false, false), (GameTime.Scale, MouseLockManager.Instance.RequestCount, TransformGizmoManager.Instance.IsShown, TransformGizmoManager.Instance.IsDragging));
        Assert.Empty(Game.Errors);
    }
}
