using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Replays;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>The examples that consist only of scripts.</summary>
public sealed class ExampleScriptTests : IDisposable
{
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public void The_duel_stands_in_the_list_and_is_fought()
    {
        Install("Duel-lua");
        Install("Weather-lua");
        string hidden = Path.Combine(_home.Mods.FullName, "Duel-lua", "user", "mode", "hidden.lua");
        File.WriteAllText(hidden, "local M = GameMode() M.modName = 'Hidden' M.isPreview = true return M");
        using var field = new Battlefield();
        HeadlessGame game = field.Game;
        Recording.Choose(EReplayOption.replay_performance);
        GameDataManager.PlayerTeam = TeamManager.Team.blue;   // as in the battle before

        VtrEventManager.FastDispatchEvent<GameModeSelectLuaModeEvent>();
        game.Run(0.3f);
        var layer = (GameMainPanel_UIViewResource)game.Screen<GameMainUICtrl>().ViewResource;
        string[] listed = [.. Texts(layer.luaGameMode)];
        Assert.Contains("Duel", listed);
        Assert.Equal(3, listed.Count(static text => text == "Tarnhold"));
        Assert.DoesNotContain("Hidden", listed);

        Control cell = layer.luaGameMode.GetVisualDescendants().OfType<TextBlock>().Single(static text => text.Text == "Duel").FindAncestorOfType<DockPanel>()!;
        game.Click(cell.Part<Button>("playBtn"));
        Assert.False(layer.luaGameMode.IsVisible);
        game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        game.Deploy();

        bool? result = null;
        EventDispatcherDelegate<ModeShowVictoryOrDefeatEvent> note = end => result = end.IsVictory;
        VtrEventManager.AddListener(note);
        for (int round = 0; round < 3; round++)
        {
            game.RunUntil(() => BattleSteps.Players.Count == 2 && BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 30);
            Assert.Equal(TeamManager.Team.blue, BattleSteps.Players.Single(static player => !player.IsLocalPlayer()).Vehicle!.OwnerTeam);
            AbstractBattlePlayer enemy = BattleSteps.Players.Single(static player => !player.IsLocalPlayer());
            if (round == 0)
                LeaveRing(enemy);
            else
                enemy.Kill();
            game.Run(1);
        }

        VtrEventManager.RemoveListener(note);
        Assert.True(result);
        GameModeManager.Instance.ExitGameMode();
        RecordedBattle.PlayToItsEnd(game);
        Assert.Equal((int)TeamManager.Team.red, Recording.Read().Header.LocalPlayerTeam);
        Assert.Empty(game.Errors);

        // The script destroys players who stay outside the ring.
        void LeaveRing(AbstractBattlePlayer fighter) => game.RunUntil(() =>
        {
            if (fighter.IsAlive)
                fighter.MoveTo(PointManager.Instance.GetTeamBPoints()[0].Transform.Position);
            return !fighter.IsAlive;
        }, atMostSeconds: 15);
    }

    [Fact]
    public void Key_and_button_do_the_same_and_what_they_set_survives_a_restart()
    {
        Install("Weather-lua");
        File.WriteAllText(Path.Combine(_home.Mods.FullName, "Weather-lua", "user", "common", "z.lua"),
            "local M = Common() function M:OnStarted() InputAPI.RegisterKeyInput('Next weather', 'end', nil) InputAPI.RegisterKeyInput('Wave', 'ins', nil) end return M");
        using (HeadlessGame game = OwnHome.Start())
        {
            Assert.Collection(game.Errors, static error => Assert.Contains("The key 'Next weather' is missing", error), static error => Assert.Contains("no keyboard has a key 'ins'", error, StringComparison.OrdinalIgnoreCase));
            GameMainOverlay_ViewBinding view = game.View<GameMainOverlay_ViewBinding>();
            Assert.Equal(["Next weather", "Weather panel", "Wave"], Texts(view.InputKeyBar));
            Assert.Equal("ClearSky", Weather);
            game.Press(Key.F10);
            Assert.Equal("Cloudy2", Weather);
            Assert.StartsWith("Switch on", GameDialog.Question);   // dynamic weather is off in the garage
            GameDialog.Hide();
            game.Click(view.InputKeyBar.GetVisualDescendants().OfType<Button>().First());
            Assert.Equal("Foggy", Weather);
            GameDialog.Hide();

            // The scripts' buttons must disappear while the list of mods is open, since they would cover it.
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_HUB);
            game.Run(0.2f);
            Assert.False(view.InputKeyBar.IsVisible);
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_HUB);
            game.Run(0.2f);
            Assert.True(view.InputKeyBar.IsVisible);

            // Online, these scripts are suspended, and a click would have no effect.
            GameDataManager.OfflineMode.Set(false);
            game.Run(0.2f);
            Assert.False(view.InputKeyBar.IsVisible);
            GameDataManager.OfflineMode.Set(true);
            game.Run(0.2f);

            // Home opens the panel. While the player types in it, the script's keys do nothing.
            game.Press(Key.Home);
            game.Run(0.2f);
            var layer = (GameMainPanel_UIViewResource)game.Screen<GameMainUICtrl>().ViewResource;
            TextField field = layer.customOption.GetVisualDescendants().OfType<TextField>().Single();
            game.Click(field);
            game.Press(Key.F10);
            Assert.Equal("Foggy", Weather);

            System.Numerics.Vector2 grip = game.MiddleOf(view.InputKeyDragHandle);
            game.Press(Key.Escape);
            game.Press(Key.Home);
            game.Drag(grip, grip + new System.Numerics.Vector2(300, 100));
            game.Run(1);
        }

        using HeadlessGame again = OwnHome.Start();
        Assert.Equal("Foggy", Weather);
        again.Run(0.5f);
        Control bar = again.View<GameMainOverlay_ViewBinding>().InputKeyBar;
        Assert.True(bar.Bounds.X > 200, $"The bar lies at {bar.Bounds}");
    }

    [Fact]
    public async Task Packed_the_same_scripts_run_from_the_first_start_on()
    {
        TypeNames.AddAll(typeof(GameStart).Assembly);
        using var terminal = new Terminal();
        var packer = new ModPacker(Path.Combine(GamePaths.GameData, "..", "..", "examples", "Weather-lua"), TestHome.NewFolder());
        Assert.Empty(await packer.Pack(terminal));
        _home.Drop(Path.GetFileName(packer.Result), File.ReadAllBytes(packer.Result));
        using HeadlessGame game = OwnHome.Start();
        Assert.Equal(["Next weather", "Weather panel"], InputAPI.GetBindings().Keys);
        Assert.Contains(LuaScriptableModManager.Instance.gameModeModList, static mode => mode.modName == "Sky watch");
        Assert.Empty(game.Errors);
    }

    private static string Weather => StorageAPI.GetStringValue("ExampleWeather", "Weather", "ClearSky");

    private static IEnumerable<string> Texts(Control root) => root.GetVisualDescendants().OfType<TextBlock>().Select(static text => text.Text ?? "").Where(static text => text.Length > 0);

    private void Install(string example)
    {
        string source = Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "examples", example));
        foreach (string file in Directory.EnumerateFiles(source, "*", SearchOption.AllDirectories))
        {
            string target = Path.Combine(_home.Mods.FullName, example, Path.GetRelativePath(source, file));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            File.Copy(file, target);
        }
    }
}
