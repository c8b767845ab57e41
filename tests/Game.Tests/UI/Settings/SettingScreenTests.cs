/*
 * Plays the settings panel of a headless game with clicks, keys and gamepad events, and checks
 * what reaches the renderer, the input actions, the stored settings and the tank in the garage.
 * xUnit makes a new instance for each test, so the field initialiser begins a garage visit and the
 * constructor opens the panel before a test body runs; Dispose then ends that game. The tests pick
 * a tab and reach its rows by key through Row, Step and KeyOf, which search the current content
 * again on each call.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Settings;

public sealed class SettingScreenTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public SettingScreenTests()
    {
        _game.Click(_game.View<GaragePanel_ViewBinding>().SettingButton);
        // The click alone does not prove that the panel is up. Waiting here, for at most 5
        // seconds, lets the tests use its controls from their first line.
        _game.RunUntil(() => IsOpen, atMostSeconds: 5);
    }

    private static bool IsOpen => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL);
    private static InputAction Brake => InputActionManager.Instance.gameControl.Ground.HandBrake;
    private SettingPanel_ViewBinding View => _game.View<SettingPanel_ViewBinding>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_level_sets_everything_and_custom_shows_each_option()
    {
        RenderPipeline pipeline = _game.Host.Service<RenderPipeline>();
        _game.Click(View.GraphicTab);
        // While a preset level is active, the single options have no row, so the lookup gives
        // null. The same lookup must succeed once custom is reached.
        Assert.Null(Row("ShadowQuality"));
        int before = pipeline.Quality.ShadowMapSize;
        Step("GraphicLevel");
        Assert.True(pipeline.Quality.ShadowMapSize > before);
        Step("GraphicLevel");
        // One step raised the shadow size, and two more arrive at custom. Custom must show the
        // size from before the first step, not the one of the level just passed.
        Step("GraphicLevel");
        Assert.Equal((EGraphicLevel.custom, before), (CommonDataManager.Instance.GetBaseGraphic().graphicLevel, pipeline.Quality.ShadowMapSize));

        Control shadows = Row("ShadowQuality")!;
        shadows.BringIntoView();
        Step("ShadowQuality", "picker-prev");
        // One step down halves the shadow map: from 2048, for example, it would go to 1024.
        Assert.Equal(before / 2, pipeline.Quality.ShadowMapSize);

        // Switching between levels must keep manual changes, and settings that belong to no level.
        Step("GraphicLevel", "picker-prev");
        Step("GraphicLevel", "picker-prev");
        // Written straight into the stored data while a preset level is active. The two steps
        // forward undo the two steps back, so custom must then show this value together with the
        // halved shadow size.
        CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage = EToggleOption.opened;
        Step("GraphicLevel");
        Step("GraphicLevel");
        Assert.Equal((before / 2, EToggleOption.opened), (pipeline.Quality.ShadowMapSize, CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage));
    }

    [Fact]
    public void The_rows_of_the_picture_reach_the_renderer_at_once()
    {
        // Set before the tab is opened, because the rows of single options are missing while a
        // preset level is active.
        CommonDataManager.Instance.GetBaseGraphic().graphicLevel = EGraphicLevel.custom;
        _game.Click(View.GraphicTab);
        RenderPipeline pipeline = _game.Host.Service<RenderPipeline>();
        (string Row, Func<RenderQuality, object?> Effect)[] rows =
        [
            ("RenderScale", static quality => quality.RenderScale), ("Fsr", static quality => quality.Sharpness),
            ("Antialiasing", static quality => quality.EnableFxaa), ("Hdr", static quality => quality.Hdr),
            ("TextureQuality", static quality => quality.SkippedTextureLevels), ("Anisotropic", static quality => quality.Anisotropy),
            ("Lod", static quality => quality.LodBias), ("ShadowQuality", static quality => quality.ShadowMapSize),
            ("ShadowDistance", static quality => quality.ShadowDistance), ("VfxQuality", static quality => quality.ParticleStep)
        ];
        foreach ((string row, Func<RenderQuality, object?> effect) in rows)
        {
            // The values differ in type, so they are boxed and compared with Equals. Using != on
            // objects would compare references and pass for two equal numbers.
            object? before = effect(pipeline.Quality);
            _game.ScrollAndClick(View.Content.Part<Panel>($"gen_{row}Dropdown").Part<Button>("picker-next"));
            Assert.False(Equals(before, effect(pipeline.Quality)), $"{row} has no effect.");
        }
    }

    [Fact]
    public void Another_key_is_taken_at_once_shows_its_conflict_and_can_be_given_up_again()
    {
        _game.Click(View.MappingTab);
        _game.ScrollAndClick(KeyOf("Key_Ground_HandBrake"));
        Assert.True(View.RebindOverlay.IsVisible);
        // Escape belongs to the overlay first: it ends the rebinding, and the panel behind it must
        // stay open.
        _game.Press(Key.Escape);
        Assert.False(View.RebindOverlay.IsVisible);
        Assert.True(IsOpen);

        _game.Click(KeyOf("Key_Ground_HandBrake"));
        _game.Click(View.RebindCancelButton);
        Assert.False(View.RebindOverlay.IsVisible);
        Assert.Empty(CommonDataManager.Instance.GetControlSetting().overrideKeyList);

        // Both keys end the rebinding but must not become a binding. The check for an empty
        // override list after the gamepad part covers them too.
        foreach (Key screenshot in (Key[])[Key.F11, Key.F12])
        {
            _game.Click(KeyOf("Key_Ground_HandBrake"));
            _game.Press(screenshot);
            Assert.False(View.RebindOverlay.IsVisible);
        }

        _game.PlugInGamepad();
        _game.Run(0.1f);

        // Steam may send Escape together with Start, before or after it.
        foreach ((int which, bool isEscapeFirst) in new[] { (0, false), (0, true), (1, false), (1, true) })
        {
            _game.ScrollAndClick(KeyOf("Key_Ground_HandBrake", which));
            if (isEscapeFirst)
                _game.Press(Key.Escape);
            _game.Press(GamepadButton.Start);
            if (!isEscapeFirst)
                _game.Press(Key.Escape);
            // Start and Escape together count as one answer to the overlay. If the second press
            // got through to the panel, it would close the settings.
            Assert.True(IsOpen && !View.RebindOverlay.IsVisible);
            _game.Run(0.2f);
        }

        // On a slow machine, both presses arrive in one long frame.
        _game.ScrollAndClick(KeyOf("Key_Ground_HandBrake"));
        // Both events are queued by hand so that the single StepFrame call finds them together.
        // They are presses without a release, hence the two LetGo calls afterwards; otherwise the
        // buttons would stay held for the rest of the test.
        InputDevices devices = _game.Host.Service<InputDevices>();
        devices.Queue(new InputEvent(InputEventKind.GamepadDown) { Code = (int)GamepadButton.Start });
        devices.Queue(new InputEvent(InputEventKind.KeyDown) { Code = (int)Key.Escape });
        _game.Host.StepFrame(0.3f);
        Assert.True(IsOpen && !View.RebindOverlay.IsVisible);
        _game.LetGo(GamepadButton.Start);
        _game.LetGo(Key.Escape);

        _game.PullOutGamepad();
        _game.Run(0.1f);
        Assert.Empty(CommonDataManager.Instance.GetControlSetting().overrideKeyList);

        _game.ScrollAndClick(KeyOf("Key_Ground_HandBrake"));
        _game.Press(Key.Q);
        Assert.Equal("Q", KeyOf("Key_Ground_HandBrake").Content);
        // Q already fires the machine gun. The new binding is accepted all the same, and the clash
        // is shown on both sides: in the tooltip of the brake and as a class on the other key.
        Assert.Contains(LocalizationManager.Get("MachineGun"), (string)ToolTip.GetTip(KeyOf("Key_Ground_HandBrake"))!);
        Assert.Contains("conflict", KeyOf("MachineGun").Classes);

        // With this test registered as a user of the controls, the open panel makes the
        // difference: the same held Q is ignored now and brakes once Escape has closed the
        // settings.
        InputActionManager.Instance.AddUsage(this);
        _game.Hold(Key.Q);
        Assert.False(Brake.IsPressed, "the vehicle obeys keys behind the settings");
        _game.LetGo(Key.Q);

        _game.Press(Key.Escape);
        Assert.False(IsOpen);
        _game.Hold(Key.Q);
        Assert.True(Brake.IsPressed);
        _game.LetGo(Key.Q);

        // The reset must reach the live action, not just the stored list, so Q is tried once more
        // with the panel closed.
        CommonDataManager.Instance.ResetBinding();
        _game.Hold(Key.Q);
        Assert.False(Brake.IsPressed);
        _game.LetGo(Key.Q);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_turn_of_the_wheel_stands_for_both_ways_where_both_are_needed()
    {
        _game.Click(View.MappingTab);
        // The same turn upwards is sent to both actions. Zoom needs both directions and takes the
        // whole wheel, while the brake takes the one direction that was turned.
        foreach ((string key, string expected) in new[] { ("Key_Ground_Zoom", "Scroll"), ("Key_Ground_HandBrake", "Scroll Up") })
        {
            _game.ScrollAndClick(KeyOf(key));
            _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseWheel) { Delta = Vector2.UnitY });
            // A queued event has no effect until a frame handles it.
            _game.Run(0.1f);
            Assert.Equal((false, expected), (View.RebindOverlay.IsVisible, KeyOf(key).Content));
        }
    }

    [Fact]
    public void Whoever_has_no_wheel_gives_zoom_a_key_for_each_way()
    {
        _game.Click(View.MappingTab);
        // The place counts the buttons in the zoom row from 0. Place 1 takes the key for -1 and
        // place 2 the key for +1, as the second loop confirms.
        foreach ((Key key, int place) in new[] { (Key.PageDown, 1), (Key.PageUp, 2) })
        {
            _game.ScrollAndClick(KeyOf("Key_Ground_Zoom", place));
            _game.Press(key);
        }

        _game.Press(Key.Escape);
        InputActionManager.Instance.AddUsage(this);
        foreach ((Key key, int way) in new[] { (Key.PageDown, -1), (Key.PageUp, 1) })
        {
            _game.Hold(key);
            Assert.Equal(way, CompatibleInputManager.Instance.groundScroll);
            _game.LetGo(key);
        }
    }

    [Fact]
    public void Shaders_are_prepared_behind_a_veil_and_the_bans_have_a_way_there_and_back()
    {
        _game.Click(View.GraphicTab);
        _game.ScrollAndClick(View.Content.Part<Button>("gen_CompileShaderButton"));
        _game.RunUntil(() => !View.CompileOverlay.IsVisible, atMostSeconds: 20);
        // The back-reference demands equal numbers of at least two digits: "(24/24)" passes,
        // "(23/24)" and "(0/0)" do not. This shows that the work was finished, which a hidden
        // overlay alone would not.
        Assert.Matches(@"\((\d\d+)/\1\)", View.CompileOverlayText.Text);

        _game.Click(View.GarageTab);
        _game.ScrollAndClick(View.Content.Part<Button>("gen_HostBPButton"));
        _game.Run(0.1f);
        Assert.True(!IsOpen && _game.View<BattleConfig_ViewBinding>().BanPickRoot.IsVisible);
        _game.Press(Key.Escape);
        // One Escape leads back to the settings from which the ban page was opened, and the battle
        // form must be gone.
        Assert.True(IsOpen && !UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void On_a_battlefield_as_garage_the_tank_stands_on_the_ground_and_the_hall_comes_back()
    {
        // Remembered before the first change, since "Default" has to bring back this very map.
        MapData hall = MapDataManager.Instance.currentMap!;
        _game.Click(View.GarageTab);
        ChooseMap(MapDataManager.Instance.GetMapDataByGuid("river-valley")!, "River Valley");
        _game.Run(3);
        Vector3 start = PointManager.Instance.GetTeamAPoints()[0].Transform.Position;
        Assert.InRange(Vector3.Distance(start, GarageManager.Instance.GetVehicle()!.GetPosition()), 0, 3);

        ChooseMap(hall, "Default");
        Assert.True(IsOpen);
        Assert.Empty(_game.Errors);

        void ChooseMap(MapData map, string text)
        {
            Row("Map")!.FindLogicalDescendantOfType<Dropdown>()!.SelectedItem = text;
            // The map changes before the tank is ready, so both are awaited. A missing vehicle
            // fails the pattern and simply prolongs the wait.
            _game.RunUntil(() => MapDataManager.Instance.currentMap == map && GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 60);
        }
    }

    [Fact]
    public void The_cartoon_look_is_one_click_away_and_the_tank_on_show_wears_it()
    {
        Assert.False(IsCartoon());
        _game.Click(View.GraphicTab);
        _game.ScrollAndClick(View.Content.Part<Button>("gen_ToonModeButton"));
        _game.Run(0.1f);
        GarageVisit.WaitForVehicle(_game);
        Assert.True(IsCartoon());
        // The click also changes the tab itself: the row for the cartoon look gives way to the one
        // for custom shaders.
        Assert.True(Row("ToonMode") is null && Row("CustomShader") is not null);
        Assert.Empty(_game.Errors);

        // Reads the materials of the tank on show rather than the setting. One material with the
        // keyword is enough.
        static bool IsCartoon() =>
            GarageManager.Instance.GetVehicle()!.Object.Collect<MeshRenderer>().SelectMany(static renderer => renderer.Materials).Any(static material => material!.HasKeyword("_TOON"));
    }

    /// <summary>
    /// Gives null when the content has no such row, which some tests check on purpose.
    /// </summary>
    private Control? Row(string key) => GarageVisit.Row(View.Content, key);

    private void Step(string key, string way = "picker-next") => GarageVisit.Step(_game, View.Content, key, way);

    /// <summary>
    /// Takes the button at this position among those in the row, from 0, and throws if there are
    /// fewer. Being looked up anew, its Content and Classes are those of the present row.
    /// </summary>
    private Button KeyOf(string action, int which = 0) => Row(action)!.GetLogicalDescendants().OfType<Button>().ElementAt(which);
}
