/*
 * Plays three battles in one headless game, each from the garage through mode choice and
 * deployment to an end and back to the garage. EnterBattle and Deploy are the common way in, and
 * Decide forces a result by handing over the zones. The result event stores its kills in a field
 * that the battles compare with what they did. Traces is taken once before the first battle and
 * compared after every one, so anything a battle leaves behind shows up as a difference.
 */
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>From the start screen through battles and their rewards back to the garage. The test decides the battles itself.</summary>
public sealed class PlaythroughTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();
    /// <summary>
    /// No result has arrived yet. Later results overwrite the value, and nothing resets it between
    /// battles.
    /// </summary>
    private int _killsOfResult = -1;

    public PlaythroughTests() => VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(NoteResult);

    private CaptureZonePanel_ViewBinding Bar => _game.View<CaptureZonePanel_ViewBinding>();
    private GameModePanel_ViewBinding Hud => _game.View<GameModePanel_ViewBinding>();
    private static List<AbstractBattlePlayer> Players => GameModeManager.Instance.GetBattlePlayerList();
    private static AbstractBattlePlayer Player => Players.Single(static player => player.IsLocalPlayer());

    public void Dispose()
    {
        // The event manager is static and would keep calling this finished test if the listener
        // stayed.
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(NoteResult);
        _game.Dispose();
    }

    [Fact]
    public void Three_battles_tell_the_truth_and_leave_nothing_behind()
    {
        // The test's own listener is already registered here, so it is part of the count on both
        // sides of the comparison.
        var before = Traces();
        // The battles share one game and are measured against the same first snapshot, so
        // leftovers that add up cannot hide.
        foreach (Action battle in (Action[])[WinAliveWithTwoKills, DieReturnAndLose, LeaveByTheMenu])
        {
            EnterBattle();
            battle();
            _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GARAGE_PANEL), atMostSeconds: 20);
            GarageVisit.WaitForVehicle(_game);
            _game.Run(1);
            Assert.Equal(before, Traces());
            Assert.Empty(_game.Errors);
        }
    }

    private void WinAliveWithTwoKills()
    {
        Deploy();
        // The array fixes the two enemies before the first is destroyed; the query would otherwise
        // run on while its source changes.
        foreach (AbstractBattlePlayer enemy in Players.Where(static one => one.GetTeam() != GameDataManager.PlayerTeam).Take(2).ToArray())
        {
            GunOf(Player).DestroyVehicle(enemy.Vehicle!);
            enemy.Vehicle!.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        }

        string vehicle = Player.GetVehicleName();
        Decide(GameDataManager.PlayerTeam, Hud.VictoryLabel);
        Assert.Equal(2, _killsOfResult);
        BattleRewardPanel_UIViewResource reward = _game.WaitForReward();
        Assert.Equal(("1/1", "2", vehicle), (reward.count.Text, reward.destroyVehicle.Text, reward.vehicleName.Text));
        Assert.Equal(1, _game.GoOnToGarage());
    }

    private void DieReturnAndLose()
    {
        Deploy();
        VehicleInfo lost = Player.VehicleInfo!;
        BaseInitSystem wreck = Player.Vehicle!;
        TankFire gun = GunOf(Players.First(static one => one.GetTeam() != GameDataManager.PlayerTeam));
        // The replay needs to know the shot, so its data are set before the death is reported. The
        // gun belongs to an enemy, and the panel must appear within two seconds.
        wreck.basePawn!.SetDeathReplayInfo(new InternalModuleDamageInfo { fireOwner = gun, hitPoint = wreck.GetPosition(), bulletDir = wreck.Body!.Right });
        wreck.basePawn.OnDeadActionCalled(EDeadActionType.Normal);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.DEATH_REPLAY_PANEL), atMostSeconds: 2);
        Assert.False(_game.IsSeen(Bar.PickBar));
        _game.Run(1);
        // Space ends the replay. The bar for picking a vehicle was hidden until now and has to
        // follow.
        _game.Press(Key.Space);

        // The lost tank has a cooldown, and any other vehicle can deploy at once.
        _game.RunUntil(() => _game.IsSeen(Bar.PickBar), atMostSeconds: 10);
        Assert.True(wreck.IsGone && _game.IsSeen(Bar.CoolDownMask));
        Assert.InRange(int.Parse(Bar.CoolDownTimeLabel.Text!, System.Globalization.CultureInfo.InvariantCulture), 5, 15);
        _game.Click(Bar.ChangeVehicleButton);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_PICK_PANEL), atMostSeconds: 2);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        // The cards show only names, so the permitted vehicles are compared by display name. The
        // lost one is left out because it is cooling down.
        string[] otherTanks = [.. Roster.All.Where(info => info != lost).Select(static info => info.GetDisplayName())];
        _game.Click(pick.VPCardList.GetVisualDescendants().OfType<Control>()
            .First(card => card.Classes.Contains("vehicle") && card.IsVisible && otherTanks.Contains(GarageVisit.NameOn(card))));
        _game.Click(pick.VPConfirmButton);
        Deploy();
        Assert.NotSame(lost, Player.VehicleInfo);

        Decide(TeamManager.GetEnemyTeam(), Hud.DefeatLabel);
        // The field still held 2 from the battle before, so 0 also proves that a new result has
        // arrived.
        Assert.Equal(0, _killsOfResult);
        // The reward names the vehicle that was lost, although the player ended the battle in
        // another.
        Assert.Equal(lost.GetDisplayName(), _game.WaitForReward().vehicleName.Text);
        Assert.Equal(2, _game.GoOnToGarage());
    }

    private void LeaveByTheMenu()
    {
        Deploy();
        _game.Press(Key.Escape);
        _game.Click(_game.View<GameModeMenu_ViewBinding>().ExitBattleButton);
        Assert.Equal(1, _game.GoOnToGarage());
    }

    private void EnterBattle()
    {
        _game.Click(_game.View<GaragePanel_ViewBinding>().StartBattleButton);
        _game.Click(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[0]);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        _game.Click(_game.View<BattleConfig_ViewBinding>().ConfirmButton);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAPTURE_ZONE_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        // The local player is excepted because he comes alive only in Deploy; waiting for him here
        // would run into the time limit.
        _game.RunUntil(() => Players.All(static one => one.IsAlive || one.IsLocalPlayer()), atMostSeconds: 60);
    }

    private void Deploy()
    {
        _game.Click(Bar.DeployButton);
        // Being alive is not enough: the camera must exist too before a test goes on.
        _game.RunUntil(() => Player.IsAlive && ((VehicleInitSystem)Player.Vehicle!).vehicleComponents.playerCamera is not null, atMostSeconds: 20);
        _game.Run(0.5f);
    }

    /// <summary>Gives one side every zone; the player reads the result and continues.</summary>
    private void Decide(TeamManager.Team winner, Control word)
    {
        // With no zone left to the other side, the battle ends by its own rules, and the result
        // takes the same path as in play.
        foreach (CaptureZoneInfo zone in CaptureZoneAPI.GetCaptureZoneInfos())
            zone.SetZoneStatus(1, winner, ECaptureStage.Own);
        _game.RunUntil(() => GameModeManager.Instance.IsBattleResulted, atMostSeconds: 2);
        _game.Run(0.1f);
        Assert.True(_game.IsSeen(word));
        _game.Click(Hud.NextButton);
    }

    private static TankFire GunOf(AbstractBattlePlayer player) => ((VehicleInitSystem)player.Vehicle!).vehicleComponents.mainTankFire!;

    /// <summary>Screens that are kept for later are hidden, and do not count.</summary>
    private (int Back, int Listeners, int Screens, int CursorRequests, CursorMode Cursor, float Speed) Traces() =>
        (ExitEvent.Instance.Count, VtrEventManager.ListenerCount, _game.Ui().Documents.Children.Count(static screen => screen.IsVisible),
            MouseLockManager.Instance.RequestCount, _game.Host.Service<DisplayService>().Display.Cursor, GameTime.Scale);

    private void NoteResult(ModeShowVictoryOrDefeatEvent result) => _killsOfResult = result.Kills;
}
