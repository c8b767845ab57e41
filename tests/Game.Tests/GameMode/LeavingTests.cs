/*
 * Plays each listed mode up to several moments within one game, leaves there and checks what is
 * left over. Nothing_stays_behind gives PlayAndLeave a new mode object for every moment, goes on
 * to the garage and compares global state with its idle values. PlayAndLeave plays as far as the
 * moment demands and leaves by the way that is open there: the form's button, the mode manager or
 * the battle menu. A last fight in the same game shows that input still works after all the exits.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Tests.GameMode.BattleSteps;

namespace Vantrel.Tests.GameMode;

/// <summary>A battle can be left at any moment, and the next one shows no trace of it.</summary>
public sealed class LeavingTests : IDisposable
{
    private readonly Battlefield _field = new();

    /// <summary>
    /// The order carries meaning, because PlayAndLeave and the expected number of lives compare
    /// moments with &gt;=. AmongTheCards comes after InTheCountdown, for example, so it also
    /// deploys and waits until the units are alive. Put a new moment where its stages fit.
    /// </summary>
    public enum Moment { InTheForm, WhileTheMapLoads, BeforeTheChoice, WhileTheVehicleIsOnItsWay, InTheCountdown, Alive, AmongTheCards, InPhotoMode, InTheKillcam, WhileWatching }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(typeof(CaptureZoneGameMode), Moment.InTheForm, Moment.WhileTheMapLoads, Moment.WhileTheVehicleIsOnItsWay)]
    [InlineData(typeof(CaptureZoneGameMode), Moment.BeforeTheChoice, Moment.InTheKillcam, Moment.Alive)]
    [InlineData(typeof(FreeForAllGameMode), Moment.InTheForm, Moment.WhileTheMapLoads, Moment.WhileTheVehicleIsOnItsWay)]
    [InlineData(typeof(FreeForAllGameMode), Moment.BeforeTheChoice, Moment.InTheCountdown, Moment.InTheKillcam)]
    [InlineData(typeof(NvsNGameMode), Moment.InTheForm, Moment.BeforeTheChoice, Moment.WhileTheVehicleIsOnItsWay)]
    [InlineData(typeof(NvsNGameMode), Moment.InTheCountdown, Moment.InTheKillcam, Moment.WhileWatching)]
    [InlineData(typeof(TotalWarGameMode), Moment.InTheForm, Moment.BeforeTheChoice, Moment.InPhotoMode)]
    [InlineData(typeof(WarZoneGameMode), Moment.InTheForm, Moment.BeforeTheChoice, Moment.InTheKillcam)]
    [InlineData(typeof(RoguelikeGameMode), Moment.InTheForm, Moment.WhileTheMapLoads, Moment.AmongTheCards)]
    [InlineData(typeof(PlayFieldGameMode), Moment.InTheForm, Moment.BeforeTheChoice, Moment.InPhotoMode)]
    public void Nothing_stays_behind(Type mode, params Moment[] moments)
    {
        Choose("capturezone", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        Choose("skirmish", ("FriendTankNum", 1), ("EnemyTankNum", 1));
        Choose("warzone", ("FriendNum", 1), ("EnemyNum", 1));
        Choose("ffa", ("BotCount", 2));
        Choose("nvn", ("FriendTankNum", 2), ("EnemyTankNum", 1), ("Sorties", 1));
        foreach (Moment moment in moments)
        {
            PlayAndLeave((BaseGameMode)Activator.CreateInstance(mode)!, moment);
            // A life counts from InTheCountdown on: AmongTheCards expects 1, while
            // WhileTheVehicleIsOnItsWay expects 0 because the player leaves before his unit is
            // alive. The play field expects 0 at any moment.
            int lives = moment >= Moment.InTheCountdown && mode != typeof(PlayFieldGameMode) ? 1 : 0;
            // The moment stands on both sides only so that a failure message names it.
            Assert.Equal((moment, lives), (moment, Game.GoOnToGarage()));

            // Wait for units that were about to respawn.
            Game.Run(6);
            Assert.Equal((moment, 1, CursorMode.Free, 0), (moment, GameTime.Scale, Game.Host.Service<DisplayService>().Display.Cursor, Identity.GlobalTeamList.Count));
            Assert.DoesNotContain([UDocUIEnum.FREE_CAMERA_PANEL, UDocUIEnum.VEHICLE_PICK_PANEL, UDocUIEnum.DEATH_REPLAY_PANEL, UDocUIEnum.PHOTO_MODE_PANEL, UDocUIEnum.WARZONE_PANEL,
                UDocUIEnum.ROGUELIKE_PANEL], IsShown);
        }

        // The same game object is used again, so a cursor or input map left in the wrong state by
        // any of the exits shows up here.
        Game.Fight((BaseGameMode)Activator.CreateInstance(mode)!);
        Assert.True(MouseLockManager.Instance.GetIsLock() && InputActionManager.Instance.gameControl.Ground.enabled);
        Assert.Empty(Game.Errors);
    }

    private void PlayAndLeave(BaseGameMode mode, Moment moment)
    {
        BattleConfig_ViewBinding form = Game.OpenForm(mode);
        if (moment == Moment.InTheForm)
        {
            Game.Click(form.ExitButton);
            return;
        }

        if (moment == Moment.WhileTheMapLoads)
        {
            Game.Click(form.ConfirmButton);
            Game.Press(Key.Escape);
            // Escape must open no dialog during loading, so the only way out here is through the
            // manager.
            Assert.True(AssetBundleManager.IsLoadingScene && !IsShown(UDocUIEnum.GAME_DIALOG), "the back key does nothing now");
            GameModeManager.Instance.ExitGameMode();
            return;
        }

        Game.Confirm();
        if (moment >= Moment.WhileTheVehicleIsOnItsWay)
            Game.Deploy();
        if (moment == Moment.WhileTheVehicleIsOnItsWay)
        {
            Assert.False(Player.IsAlive);
            GameModeManager.Instance.ExitGameMode();
            return;
        }

        // Bots have to be alive as well, since the killcam below needs one of them as the killer.
        if (moment >= Moment.InTheCountdown)
            Game.RunUntil(() => Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 9);
        if (moment == Moment.AmongTheCards)
        {
            // The count is checked too, because TrueForAll already holds while the player is alone
            // in the list.
            Game.RunUntil(() => Players.Count > 1 && Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);
            Players.FindAll(static player => !player.IsLocalPlayer()).ForEach(static enemy => enemy.Kill());
            Game.RunUntil(() => Game.IsSeen(Game.View<RoguelikePanel_ViewBinding>().SelectionOverlay), atMostSeconds: 5);
        }

        if (moment == Moment.InPhotoMode)
        {
            mode.GetPlugin<PhotoModePlugin>()!.Enter();
            Game.RunUntil(() => IsShown(UDocUIEnum.PHOTO_MODE_PANEL), atMostSeconds: 2);
            GameModeManager.Instance.ExitGameMode();
            return;
        }

        if (moment >= Moment.InTheKillcam)
        {
            // Time slower than 1 is the sign that the film has begun.
            Player.KillWithFilm(Players.Last(static player => !player.IsLocalPlayer()));
            Game.RunUntil(() => GameTime.Scale < 1, atMostSeconds: 1);
        }

        if (moment == Moment.WhileWatching)
        {
            Game.Run(1);
            Game.Press(Key.Space);
            Game.RunUntil(() => IsShown(UDocUIEnum.FREE_CAMERA_PANEL), atMostSeconds: 6);
        }

        // By now an open choice of vehicle (BeforeTheChoice) gets the dialog, and the other
        // moments get the battle menu.
        Game.Run(0.1f);
        Game.Press(Key.Escape);
        Game.Run(0.5f);

        // A player who is choosing a vehicle is asked at once whether to leave.
        Game.Click(IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) ? Game.View<GameDialog_ViewBinding>().ConfirmButton : Game.View<GameModeMenu_ViewBinding>().ExitBattleButton);
        Assert.False(GameModeManager.HasActiveGameMode, $"{moment}: the menu cannot be reached");
    }
}
