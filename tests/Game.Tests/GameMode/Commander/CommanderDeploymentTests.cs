using System.Numerics;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.Commander.CommanderSteps;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.GameMode.Commander;

/// <summary>Placing two armies and moving the camera, with mouse, keys, gamepad and fingers.</summary>
public sealed class CommanderDeploymentTests : IDisposable
{
    private readonly CommanderGameMode _mode;
    private Battlefield _field = new();

    public CommanderDeploymentTests() => _mode = Game.Command();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void What_no_shell_could_destroy_comes_with_no_preset()
    {
        TestField.Info("t34_85").isModuleReady = false;
        var preset = new CommonData.CommanderPreset { previewInfos = [new() { vehicleGuid = "t34_85" }] };
        foreach ((EDamageMode rules, int count) in new[] { (EDamageMode.ModuleBased, 0), (EDamageMode.HybridHealthModuleBased, 1), (EDamageMode.HealthBased, 1) })
        {
            GameDataManager.DamageMode = rules;
            _mode.LoadPreset(preset);
            Assert.Equal(count, _mode.Units.Count);
        }
    }

    [Fact]
    public void Clicks_place_units_which_stand_still_and_come_back_from_a_preset_after_a_restart()
    {
        _mode.SelectedVehicleInfo = TestField.Info("t34_85");
        Vector3 home = HomeOf(Team.blue);
        Game.LookAt(_mode, home, 200);
        Game.Click(OnScreen(home));
        Assert.Equal((false, "Battle: Team A"), (Screen.StartBattleButton.IsEnabled, Screen.StartBattleButton.Content));
        Game.Click(Screen.RedTeamButton);
        Assert.Equal("Battle: Team B", Screen.StartBattleButton.Content);
        Game.Click(OnScreen(Ground(home + new Vector3(40, 0, 0))));
        Game.Run(20);
        Assert.Equal([Team.blue, Team.red], _mode.Units.Select(static unit => unit.OwnerTeam));
        Assert.InRange(Vector3.Distance(_mode.Units[0].Position, home), 0, 1);
        Assert.All(_mode.Units, static unit => Assert.True(Vector3.Distance(unit.GetPosition(), unit.Position) < 1 && unit.Player!.GetTotalDamage() == 0));
        Assert.Equal(("Team A  1", true), (Screen.BlueTeamButton.Content, Screen.StartBattleButton.IsEnabled));

        Game.Click(Screen.PresetMenuButton);
        Screen.PresetNameField.SetQuietly("  ");
        Game.Click(Screen.SavePresetButton);
        Assert.Empty(CommonDataManager.Instance.GetCommanderPresets());
        Game.Click(Screen.SavePresetButton);
        (Team, Vector3)[] placed = Places();
        RestartWithProfile();

        CommonData.CommanderPreset preset = Assert.Single(CommonDataManager.Instance.GetCommanderPresets());
        Assert.Equal("Line-up 1", preset.presetName);
        preset.previewInfos.Insert(1, new() { vehicleGuid = "no-such-tank" });
        CommanderGameMode again = Game.Command();
        Game.Click(Screen.PresetMenuButton);
        Game.Run(0.1f);
        Game.Click(Screen.PresetList.Part<Button>("preset-load-button"));
        Assert.Equal(placed, Places());
        Assert.False(Screen.PresetMenu.IsVisible);

        // Missing vehicles are named in a dialog, and stay in the line-up.
        Assert.Contains("no-such-tank", GameDialog.Question);
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.False(again.WouldLoseWork);
        again.AddUnit(TestField.Info("t34_85"), Team.red, Vector3.Zero, Vector3.Zero);
        Assert.True(again.WouldLoseWork);
        again.SavePreset("Larger");
        Assert.False(again.WouldLoseWork);
        Assert.Contains(CommonDataManager.Instance.GetCommanderPresets()[1].previewInfos, static unit => unit.vehicleGuid == "no-such-tank");

        // Load the preset again while its units are still loading.
        again.LoadPreset(preset);
        again.LoadPreset(preset);
        Game.Run(3);
        Assert.Equal((2, 2), (BattleSteps.Players.Count, Identity.GlobalTeamList.Count));
        Assert.Empty(Game.Errors);

        static (Team, Vector3)[] Places() => [.. GameModeManager.Instance.GetGameMode<CommanderGameMode>()!.Units.Select(static unit => (unit.OwnerTeam, unit.Position))];
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Armies_that_were_never_saved_can_be_loaded_after_the_battle_or_another_day(bool isFought)
    {
        List<CommonData.CommanderPreset> kept = CommonDataManager.Instance.GetCommanderPresets();
        _mode.LineUp(Team.red, HomeOf(Team.red), 1, "is3");
        _mode.SavePreset("Deployment");
        kept.Add(new() { mapGuid = kept[0].mapGuid, isDraft = true });
        _mode.LineUp(Team.blue, HomeOf(Team.blue), 1, "t34_85");

        // The game may be ended while the player is in another window. The armies must not be lost.
        Game.Display.Focused = false;
        Game.Run(0.1f);
        Game.Display.Focused = true;
        Assert.Equal([1, 0, 2], kept.Select(static army => army.previewInfos.Count));
        Assert.True(_mode.WouldLoseWork);

        _mode.LineUp(Team.blue, HomeOf(Team.blue), 1, "t34_85");
        if (isFought)
            Game.StartBattle(_mode);
        else
            _mode.LeaveBattle();

        // Only a battle replaces the armies of the last one.
        Assert.Equal(isFought ? [1, 3] : [1, 0, 3], kept.Select(static army => army.previewInfos.Count));
    }

    [Fact]
    public void Units_are_selected_by_click_double_click_and_box_and_removed_by_key()
    {
        Vector3 home = HomeOf(Team.blue);
        CommanderPreviewInfo[] units = _mode.LineUp(Team.blue, home, 4, "t34_85", "is3");
        CommanderPreviewInfo enemy = _mode.LineUp(Team.red, home + new Vector3(64, 0, 0), 1, "is3")[0];
        Game.LookAt(_mode, home, 150);
        Game.Run(2);
        Game.Click(OnScreen(units[1].GetPosition()));
        Assert.Equal([units[1]], _mode.SelectedUnits);
        Game.Click(OnScreen(units[1].GetPosition()));
        Assert.Equal([units[1], units[3]], _mode.SelectedUnits);

        Game.Hold(Key.LeftShift);
        Vector2 first = OnScreen(units[0].GetPosition());
        Game.Drag(first + new Vector2(12, 12), first - new Vector2(12, 12));
        Game.LetGo(Key.LeftShift);
        Assert.Equal([units[1], units[3], units[0]], _mode.SelectedUnits);
        Assert.False(Game.IsSeen(Game.View<GameModePanel_ViewBinding>().SelectionBox));

        Game.Click(Screen.PresetMenuButton);
        Game.Press(Key.Delete);
        Assert.Equal(5, _mode.Units.Count);
        Game.Click(Screen.PresetMenuButton);
        Game.Press(Key.Delete);
        Assert.Equal([units[2], enemy], _mode.Units);
        Assert.Equal(2, Screen.DeploymentUnitGrid.Children.Count);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void A_double_click_places_one_unit_and_who_drowns_takes_no_part()
    {
        Vector3 home = HomeOf(Team.blue);
        Game.LookAt(_mode, home, 200);
        foreach ((string guid, float off) in new[] { ("tiger_e", -40f), ("bf109g", 40f) })
        {
            _mode.SelectedVehicleInfo = TestField.Info(guid);
            Vector2 place = OnScreen(Ground(home + Eye.Transform.Right * off));
            Game.Click(place);
            CommanderPreviewInfo unit = _mode.Units[^1];
            Assert.True(unit.IsLoading);
            Game.Click(place);
            Assert.Equal([unit], _mode.SelectedUnits);
            Game.Run(3);
            Game.Click(place);
            Assert.Same(unit, _mode.Units[^1]);
        }

        // A selection box finds the aircraft by its position on the ground, though it waits high above.
        Assert.Equal(2, _mode.Units.Count);
        Game.Drag(Middle - new Vector2(500, 200), Middle + new Vector2(500, 200));
        Assert.Equal(_mode.Units, _mode.SelectedUnits);
        Assert.Equal(2, Screen.MarkerLayer.Children.Count(static mark => mark.IsVisible));
        NavMeshGraph ways = NavMeshGraph.Instance!;
        Vector3 river = ways.Centroids.Where((_, triangle) => ways.Areas[triangle] == NavArea.Water).MaxBy(place => ways.FindShore(place, 100, out _, 1 << NavArea.Water));
        foreach (string guid in new[] { "t34_85", "brandt" })
        {
            string notice = $"{TestField.Info(guid).GetDisplayName()} cannot stay there.";
            _mode.AddUnit(TestField.Info(guid), Team.red, river, Vector3.Zero);
            Game.Run(0.1f);
            Assert.True(Screen.StartBattleButton.IsEnabled);
            Game.Run(5);
            Game.Click(Screen.StartBattleButton);
            Assert.Equal((ERtsStage.Deployment, notice), (_mode.CurrentStage.Get(), Game.View<GameDialog_ViewBinding>().ToastLabel.Text));
            GameDialog.ShowToast("");
            Game.RunUntil(() => _mode.Units.Count == 2, atMostSeconds: 60);
            Assert.Equal((false, notice), (Screen.StartBattleButton.IsEnabled, Game.View<GameDialog_ViewBinding>().ToastLabel.Text));
        }

        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Left_while_units_are_loading_and_a_box_is_drawn_it_leaves_a_normal_next_battle()
    {
        int backListeners = ExitEvent.Instance.Count;
        _mode.LineUp(Team.blue, HomeOf(Team.blue), 3, "tiger_e");
        _mode.LineUp(Team.red, HomeOf(Team.red), 3, "su100");
        _mode.TryEnterBattle();
        _mode.BeginBoxSelection();
        _field.Leave();
        Assert.Equal((1f, 0, false), (GameTime.Scale, MouseLockManager.Instance.RequestCount, ViewSessionService.HasAnySession));

        Game.Command();
        Assert.Equal(backListeners, ExitEvent.Instance.Count);
        _field.Leave();

        // Leave again, this time from the form.
        Game.Click(Game.OpenForm(new CommanderGameMode()).ExitButton);
        Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.GARAGE_PANEL) && !BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 20);
        Game.Run(1);
        Game.Fight(new FreeForAllGameMode());
        Game.Run(5);
        Assert.InRange(Vector3.Distance(Eye.Transform.Position, BattleSteps.Player.Vehicle!.GetPosition()), 0, 40);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_camera_zooms_pans_turns_and_can_be_set_free()
    {
        Game.LookAt(_mode, HomeOf(Team.blue), 300);
        Game.Send(new InputEvent(InputEventKind.MouseWheel) { Position = Middle, Delta = -Vector2.UnitY });
        Game.Run(0.1f);
        Assert.Equal(300 * 1.246f, _mode.GetCameraDistance(), 1f);

        Transform pivot = _mode.GetFreeCamera()!.target!;
        Vector3 before = pivot.Position, right = Eye.Transform.Right;
        Game.Point(new Vector2(Eye.PixelSize.X - 1, Middle.Y));
        Game.Run(0.5f);
        Game.Point(Middle);
        Assert.InRange(Vector3.Dot(pivot.Position - before, right), 60, 100);

        // The pointer at the lower edge moves the camera, although the list of vehicles covers that edge. The camera stops at the border of the map.
        Game.Point(new Vector2(Middle.X, 1));
        Game.Run(20);
        Game.Point(Middle);
        Assert.InRange(Vector3.Dot(before - pivot.Position, Vector3.Cross(right, Vector3.UnitY)), 100, 3000);
        Assert.True(MinimapUtil.Contains(MinimapUtil.ComputeWorldBounds(-1), pivot.Position));
        Game.LookAt(_mode, HomeOf(Team.blue), 300 * 1.246f);

        Game.RightDrag(Middle, Middle + new Vector2(250, 0));
        Game.Run(1);
        Assert.Equal(40, Turn.Signed(right, Eye.Transform.Right, Vector3.UnitY), 1f);

        // The pointer must not leave the window for a second screen.
        Assert.Equal(CursorMode.Confined, Game.Display.Cursor);
        Game.Display.Focused = false;
        Game.Point(new Vector2(0, Middle.Y));
        before = pivot.Position;
        Game.Run(0.5f);
        Assert.Equal(before, pivot.Position);
        Game.Display.Focused = true;
        Game.Point(Middle);

        // Over a village, the camera neither climbs the roofs nor ends in a room.
        Vector3 house = Enumerable.Range(0, 10000).Select(static i => Ground(new Vector3(i % 100 - 50, 0, i / 100 - 50) * 10))
            .First(static place => Physics.Raycast(place + Vector3.UnitY * 30, -Vector3.UnitY, out _, 26, 1 << SceneLayers.BuildingLayer));
        Game.LookAt(_mode, house, 30);
        _mode.PanCameraByTouch(new Vector2(0.01f, 0));
        Game.Run(1);
        Assert.InRange(pivot.Position.Y, house.Y, house.Y + 1);
        Assert.Equal(30, Vector3.Distance(Eye.Transform.Position, pivot.Position), 1f);

        before = Eye.Transform.Position;
        _mode.ToggleCameraMode();
        Game.Run(1);
        Assert.InRange(Vector3.Distance(before, Eye.Transform.Position), 0, 1);
        Assert.Equal((false, CursorMode.Free), (_mode.GetFreeCamera()!.IsInputLocked, Game.Display.Cursor));
    }

    [Fact]
    public void On_a_gamepad_one_stick_points_and_pushes_at_the_edge_and_the_other_zooms_and_turns()
    {
        Game.LookAt(_mode, HomeOf(Team.blue), 300);
        Game.Send(new InputEvent(InputEventKind.DeviceAdded) { Code = (int)DeviceKind.Gamepad, Device = 7 });
        Transform pivot = _mode.GetFreeCamera()!.target!;
        (Vector3 before, Vector3 right) = (pivot.Position, Eye.Transform.Right);
        Push(GamepadAxis.LeftX, 0.3f);
        Assert.Equal(before, pivot.Position);
        Push(GamepadAxis.LeftX, 2);
        Assert.InRange(Vector3.Dot(pivot.Position - before, right), 60, 400);
        Push(GamepadAxis.LeftX, 0.5f, -1);

        Push(GamepadAxis.RightY, 0.5f, -1);
        Assert.InRange(_mode.GetCameraDistance(), 400, 900);
        Push(GamepadAxis.RightX, 0.5f);
        Game.Run(1);
        Assert.InRange(Turn.Signed(right, Eye.Transform.Right, Vector3.UnitY), 20, 60);

        void Push(GamepadAxis axis, float seconds, float value = 1)
        {
            Game.Send(new InputEvent(InputEventKind.GamepadAxis) { Device = 7, Code = (int)axis, Value = value });
            Game.Run(seconds);
            Game.Send(new InputEvent(InputEventKind.GamepadAxis) { Device = 7, Code = (int)axis });
        }
    }

    [Fact]
    public void Fingers_place_pan_pinch_draw_a_box_and_give_orders()
    {
        Game.Click(Screen.MobileModeToggle);
        _mode.SelectedVehicleInfo = TestField.Info("t34_85");
        _mode.LineUp(Team.red, HomeOf(Team.red), 1, "is3");
        Vector3 home = HomeOf(Team.blue);
        Game.LookAt(_mode, home, 200);
        Swipe(Middle, Middle);
        CommanderPreviewInfo unit = _mode.Units[1];

        Swipe(Middle + new Vector2(0, 100), Middle + new Vector2(100, 100));
        Game.Run(1);
        Assert.InRange(OnScreen(unit.Position).X - Middle.X, 50, 250);

        Touch(InputEventKind.TouchDown, 1, Middle - new Vector2(50, 0));
        Swipe(Middle + new Vector2(50, 0), Middle + new Vector2(150, 0));
        Touch(InputEventKind.TouchUp, 1, Middle - new Vector2(50, 0));
        Assert.Equal(100, _mode.GetCameraDistance(), 1f);

        Game.StartBattle(_mode);
        Game.LookAt(_mode, home, 200);
        Swipe(Game.MiddleOf(Screen.ClearSelectionButton), Game.MiddleOf(Screen.ClearSelectionButton));
        Assert.Empty(_mode.SelectedUnits);
        Swipe(Game.MiddleOf(Screen.BoxSelectButton), Game.MiddleOf(Screen.BoxSelectButton));
        Swipe(Middle - new Vector2(100), Middle + new Vector2(100));
        Assert.Equal([unit], _mode.SelectedUnits);

        // The player cancels the box selection.
        Swipe(Game.MiddleOf(Screen.BoxSelectButton), Game.MiddleOf(Screen.BoxSelectButton));
        Swipe(Middle, Middle);
        Vector3 goal = Ground(home + Eye.Transform.Right * 60);
        Swipe(OnScreen(goal), OnScreen(goal));
        Assert.True(unit.HasMoveOrder);
        Assert.InRange(Vector3.Distance(unit.OrderDestination, goal), 0, 2);
        Assert.Empty(Game.Errors);
    }

    private void RestartWithProfile()
    {
        string path = CommonDataManager.Storage;
        _field.Dispose();
        byte[] profile = File.ReadAllBytes(path);
        HeadlessGame.Starting += PutBack;
        _field = new Battlefield();

        void PutBack()
        {
            HeadlessGame.Starting -= PutBack;
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllBytes(path, profile);
        }
    }

    private void Swipe(Vector2 from, Vector2 to)
    {
        Touch(InputEventKind.TouchDown, 0, from);
        for (int step = 1; step <= 4 && from != to; step++)
            Touch(InputEventKind.TouchMove, 0, Vector2.Lerp(from, to, step / 4f));
        Touch(InputEventKind.TouchUp, 0, to);
        Game.Run(0.1f);
    }

    private void Touch(InputEventKind kind, int finger, Vector2 at) => Game.Send(new InputEvent(kind) { Device = finger, Position = at });
}
