using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>The menu of a battle, its result, and the back key that belongs to both.</summary>
public sealed class BattleMenuTests : IDisposable
{
    private readonly HudField _field = new();

    private HeadlessGame Game => _field.Game;
    private GameModePanel_ViewBinding Hud => Game.View<GameModePanel_ViewBinding>();
    private GameModeMenu_ViewBinding Menu => Game.View<GameModeMenu_ViewBinding>();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_back_key_stops_the_battle_and_lets_it_go_on()
    {
        TankFire gun = _field.SpawnPlayer().vehicleComponents.mainTankFire!;
        VehicleInitSystem falling = _field.Spawn("is3", new Vector3(30, 0, 0), TeamManager.GetEnemyTeam());
        _field.OpenDisplays();
        Game.RunUntil(gun.IsReloaded, atMostSeconds: 20);
        gun.Fire();
        falling.GetRigidbody()!.Position = new Vector3(30, 100, 0);
        Game.Run(1.2f);
        Assert.True(Game.Display.KeepAwake);
        Game.Display.Focused = false;
        Game.Run(0.1f);
        Assert.False(Game.Display.KeepAwake);
        Game.Display.Focused = true;
        Game.Press(Key.Escape);
        Game.Run(0.1f);
        Assert.False(Game.Display.KeepAwake);
        Assert.True(Menu.MenuOverlay.IsVisible && Menu.MenuOverlay.Classes.Contains("gm-menu-overlay--visible"));
        var stopped = Battle();
        Game.Run(3);
        Assert.False(Game.Ui().Input.Pick(Game.MiddleOf(Hud.MenuButton)) is { } hit && IsPartOf(hit, Hud.MenuButton), "The menu lets clicks through.");

        // The settings lie over the menu, and close first.
        Game.Click(Menu.GraphicsButton);
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL), atMostSeconds: 5);
        string? rules = Menu.MenuSettingsLabel.Text;
        CommonDataManager.Instance.GetGameModeSetting().isMoonGravity = EToggleOption.opened;
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
        CommonDataManager.Instance.GetMiscSetting().isMinimap = EToggleOption.closed;
        Assert.True(Minimap().IsVisible);
        Game.Press(Key.Escape);
        Game.Run(1);
        Assert.NotEqual(rules, Menu.MenuSettingsLabel.Text);
        Assert.False(Minimap().IsVisible);
        Assert.Equal((false, true), (UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_SETTING_PANEL), Menu.MenuOverlay.IsVisible));
        Assert.Equal(stopped, Battle());

        Game.Press(Key.Escape);
        Game.Run(2);
        Assert.False(Menu.MenuOverlay.IsVisible);
        Assert.True(Battle() is var now && now.Timer != stopped.Timer && now.Reload > stopped.Reload && now.Height < stopped.Height);
        Assert.Empty(Game.Errors);

        Control Minimap() => Hud.root.Part<Control>("minimap");
        (string? Timer, float Reload, float Height) Battle() => (Hud.TimerLabel.Text, gun.GetReloadProgress(), falling.GetPosition().Y);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_victory_ends_on_a_major_chord_and_a_defeat_on_a_minor_one(bool isVictory)
    {
        const float majorThird = 329.6f, minorThird = 155.6f;
        var recorder = new SoundRecorder();
        Game.Host.Service<AudioService>().Output = recorder;
        _field.OpenDisplays();
        recorder.Clear();
        ModeAPI.ShowVictoryOrDefeat(isVictory);
        Game.Run(3);

        float[] chord = recorder.Samples.Ear(0, from: 2.2, to: 2.5);
        Assert.InRange(SoundAnalysis.Decibels(SoundAnalysis.Level(chord)), -35, -10);
        Assert.Equal(isVictory, SoundAnalysis.Tone(chord, majorThird) > SoundAnalysis.Tone(chord, minorThird));
    }

    [Fact]
    public void Keys_do_nothing_behind_the_menu_and_the_result_closes_it()
    {
        TankFire gun = _field.SpawnPlayer().vehicleComponents.mainTankFire!;
        _field.OpenDisplays();
        Game.Press(Key.Digit2);
        int chosen = gun.currentBulletId;
        Game.Press(Key.Escape);
        Game.Run(0.5f);
        Game.Press(Key.M);
        Game.Press(Key.Digit1);
        Assert.Equal((false, chosen), (Hud.TacticalMapOverlay.IsVisible, gun.currentBulletId));
        ModeAPI.ShowVictoryOrDefeat(isVictory: true);
        Game.Run(1);
        Assert.Equal((false, true, true), (Menu.MenuOverlay.IsVisible, Game.IsSeen(Hud.VictoryLabel), GameModeManager.HasActiveGameMode));
    }

    [Fact]
    public void The_data_of_a_vehicle_go_with_it()
    {
        VehicleInitSystem tank = _field.SpawnPlayer();
        _field.OpenDisplays();
        Game.Click(((TankUIPanel_UIViewResource)Game.Screen<TankUICtrl>().ViewResource).inBattleConfig);
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        BattleConfig_ViewBinding form = Game.View<BattleConfig_ViewBinding>();
        Game.Click(form.ContentContainer.GetLogicalDescendants().OfType<Button>().First(static button => Equals(button.Content, LocalizationManager.Get("Visit"))));
        Assert.Equal(LocalizationManager.Get("VehicleData"), form.HeaderTitle.Text);

        tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.RunUntil(static () => !UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 10);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void After_the_result_the_back_key_and_the_button_lead_out(bool byKey)
    {
        (int back, int listeners, int screens) = Traces();
        _field.OpenDisplays();

        // The battle ends while the player chooses a commander for the next life.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CREW_PANEL);
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CREW_PANEL), atMostSeconds: 5);
        ModeAPI.ShowVictoryOrDefeat(isVictory: true);
        Game.Run(0.1f);
        Assert.True(Game.IsSeen(Hud.VictoryLabel));
        Assert.False(Game.IsSeen(Hud.DefeatLabel));

        if (byKey)
            Game.Press(Key.Escape);
        else
            Game.Click(Hud.NextButton);
        Game.RunUntil(() => !GameModeManager.HasActiveGameMode, atMostSeconds: 1);

        // The mode itself has one handler of the back key and three listeners.
        Assert.Equal((back - 1, listeners - 3, screens), Traces());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void The_team_list_shows_while_its_key_is_held()
    {
        _field.OpenDisplays();
        foreach (int uid in (int[])[10, 11, 12])
        {
            OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
            bot.BotTeam = uid == 10 ? GameDataManager.PlayerTeam : TeamManager.Team.blue;
            GameModeManager.Instance.AddBattlePlayer(bot);
        }

        // One enemy is lost. The others have not had a vehicle yet.
        AbstractBattlePlayer lost = GameModeManager.Instance.GetBattlePlayer<OfflineBotBattlePlayer>(11);
        lost.CreateVehicle(TestField.Info("is3"), Vector3.UnitY, Quaternion.Identity);
        Game.RunUntil(() => lost.IsAlive, atMostSeconds: 10);
        lost.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);

        Game.Hold(Key.Tab);
        Game.Run(0.3f);
        Assert.True(Game.IsSeen(Hud.TeamOverlay));
        Assert.Equal(("1/1", "1/2"), (Hud.AllyAliveLabel.Text, Hud.EnemyAliveLabel.Text));
        Assert.Equal([false, true], Hud.EnemyPlayerList.Children.Select(static row => row.Classes.Contains("tp-row--dead")));
        Game.LetGo(Key.Tab);
        Assert.False(Game.IsSeen(Hud.TeamOverlay));
        Assert.Empty(Game.Errors);
    }

    private static (int Back, int Listeners, int Screens) Traces() =>
        (ExitEvent.Instance.Count, VtrEventManager.ListenerCount, UDocUIManager.Instance.LoadedDocuments.Count);

    private static bool IsPartOf(Avalonia.Visual element, Avalonia.Visual whole) => element == whole || Avalonia.VisualTree.VisualExtensions.IsVisualAncestorOf(whole, element);
}
