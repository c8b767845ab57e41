using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>The game's own scripted mode.</summary>
public sealed class KeyPointTests : IDisposable
{
    private const string Card = "7d0c9a52-5b1e-4f0a-9a43-2f7c5e5d3b61";

    private readonly Battlefield _field = new();
    private readonly List<bool> _results = [];

    public KeyPointTests()
    {
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(Note);
        foreach ((string key, float value) in new[] { ("FriendTankNum", 1f), ("EnemyTankNum", 2f), ("ScoreToEnd", 10f) })
            StorageAPI.SetNumberValue("KeyPoint", key, value);
    }

    private GameMainPanel_UIViewResource Layer => (GameMainPanel_UIViewResource)_field.Game.Screen<GameMainUICtrl>().ViewResource;

    public void Dispose()
    {
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(Note);
        _field.Dispose();
    }

    [Fact]
    public void It_is_won_and_lost_and_leaves_nothing_behind()
    {
        var after = new List<(int Listeners, int Objects, long Memory)>();
        foreach (bool isVictory in (bool[])[true, false, true, false])
        {
            Enter();
            _field.Game.Click(Button("StartBattle"));
            _field.Game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
            _field.Game.Deploy();
            _field.Game.RunUntil(() => BattleSteps.Players.Count == 4 && BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 30);
            Assert.Equal(2, BattleSteps.Players.Count(static player => player.GetTeam() == TeamManager.Team.blue));

            // No unit can move before the start; then a side takes the zone, and keeps it for long enough.
            Assert.All(BattleSteps.Players, static player => Assert.False(player.Gun().canControl));
            _field.Game.RunUntil(() => BattleSteps.Players.TrueForAll(static player => player.Gun().canControl), atMostSeconds: 10);
            BattleSteps.LockAllVehicles();
            CaptureZoneInfo zone = Assert.Single(CaptureZoneAPI.GetCaptureZoneInfos());
            Assert.True(_field.Game.View<GameModePanel_ViewBinding>().ZoneMarkerLayer is { IsVisible: true, Children.Count: 1 });
            BattleSteps.Players.First(player => player.GetTeam() == (isVictory ? TeamManager.Team.red : TeamManager.Team.blue)).MoveTo(zone.point);
            int known = _results.Count;
            _field.Game.RunUntil(() => _results.Count > known, atMostSeconds: 40);
            Assert.Equal(isVictory, _results[^1]);

            GameModeManager.Instance.ExitGameMode();
            _field.Game.GoOnToGarage();
            _field.Game.Run(2);
            GC.Collect();
            GC.WaitForPendingFinalizers();
            _field.Game.Run(1);
            AssetBundleManager.LuaEnv.CollectGarbage();
            after.Add((VtrEventManager.ListenerCount, AssetBundleManager.LuaEnv.HeldObjects, AssetBundleManager.LuaEnv.UsedMemory));
            Assert.Empty(CaptureZoneAPI.GetCaptureZoneInfos());
        }

        Assert.Equal(4, _results.Count);
        Assert.Single(after.Select(static state => state.Listeners).Distinct());
        Assert.InRange(after[3].Objects, 0, after[1].Objects + 5);
        Assert.InRange(after[3].Memory, 0, after[1].Memory * 1.05);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Whoever_leaves_early_comes_to_the_garage()
    {
        // The player leaves from the options.
        Enter();
        _field.Game.Click(Button("Exit"));
        Leave();

        // The mode is left while the map loads.
        Enter();
        _field.Game.Click(Button("StartBattle"));
        _field.Game.Run(0.1f);
        GameModeManager.Instance.ExitGameMode();
        Leave();

        // The player leaves during the countdown.
        Enter();
        _field.Game.Click(Button("StartBattle"));
        _field.Game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        _field.Game.Deploy();
        _field.Game.Run(2);
        GameModeManager.Instance.ExitGameMode();
        Leave();
        Assert.Empty(_field.Game.Errors);

        void Leave()
        {
            _field.Game.GoOnToGarage();
            _field.Game.Run(8);
            Assert.False(GameModeManager.HasActiveGameMode);
            Assert.False(Layer.customOption.IsVisible);
            Assert.Empty(InputAPI.GetBindings());
            Assert.True(GarageManager.Instance.inGarage.Get());
        }
    }

    private void Enter()
    {
        ModeMiscConfig card = ConfigManager.Instance.GetConfig<ModeMiscConfig>(Card)!;
        GameModeMiscManager.Instance.PickModeMisc(card);
        GameModeMiscManager.Instance.PickMapOrEnterBattle();
        Assert.IsType<LuaGameMode>(GameModeManager.Instance.GetGameMode());
        _field.Game.RunUntil(() => Layer.customOption.IsEffectivelyVisible, atMostSeconds: 2);
        _field.Game.Run(0.2f);
        Assert.Empty(_field.Game.Errors);
    }

    private Button Button(string text) => Layer.customOption.GetVisualDescendants().OfType<Button>().Single(button => button.Content as string == LocalizationManager.Get(text));

    private void Note(ModeShowVictoryOrDefeatEvent result) => _results.Add(result.IsVictory);
}
