/*
 * Takes a new pilot from the garage through one battle to the reward scene and back. TakeOff
 * clicks through the menus and returns once every vehicle is alive and can be hurt. The test then
 * stages one kill by the player and one of the player by putting the other aircraft right before
 * the guns. Both have to happen in this order, since the player's own loss leads to the replay and
 * the reward.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>A pilot's first battle, from a new profile to the reward.</summary>
public sealed class SortieTests : IDisposable
{
    private readonly HeadlessGame _game = GarageVisit.Begin();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void A_pilot_takes_a_fighter_shoots_one_down_is_shot_down_and_is_rewarded_in_the_air()
    {
        Flight own = TakeOff("Bf 109 G");
        // The player and the two friendly and two enemy aircraft that TakeOff asks for; the enemy
        // tank is not counted.
        Assert.Equal(5, BattleSteps.Players.Count(static player => player.Vehicle is FlightInitSystem));
        AbstractBattlePlayer[] enemies = [.. BattleSteps.Players.Where(static player => player.Vehicle is FlightInitSystem && player.GetTeam() != GameDataManager.PlayerTeam)];
        Flight victim = new((FlightInitSystem)enemies[0].Vehicle!), killer = new((FlightInitSystem)enemies[1].Vehicle!);
        // The killer is held back as well until its turn comes, so that it cannot disturb the
        // first fight.
        killer.Unit.SetLocked(true);
        victim.Unit.SetLocked(true);   // or its gunner would fire back

        _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Left });
        _game.RunUntil(() =>
        {
            // The victim is put back 60 units ahead on each check, with the player's rotation and
            // speed, so it stays in the line of fire.
            victim.Put(own.Body.Position + own.Nose * 60, own.Body.Rotation, own.Speed);
            return victim.Pawn.isDestroyed;
        }, atMostSeconds: 30);
        _game.Host.Service<InputDevices>().Queue(new InputEvent(InputEventKind.MouseUp) { Code = (int)MouseButton.Left });
        _game.Run(1);
        Assert.Equal(1, own.Pawn.totalDestroyed.Get());

        killer.Unit.SetLocked(false);
        _game.RunUntil(() =>
        {
            killer.Put(own.Body.Position - own.Nose * 60, own.Body.Rotation, own.Speed);
            // The guns are fired directly, so the result does not depend on whether the bot
            // decides to shoot.
            killer.Parts.fireSystems.ForEach(static gun => gun.FireMethod(createBullet: true));
            return own.Pawn.isDestroyed;
        }, atMostSeconds: 30);
        _game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.DEATH_REPLAY_PANEL), atMostSeconds: 1);
        _game.RunUntil(static () => BattleRewardData.battleRewardQueue.Count > 0, atMostSeconds: 60);

        ModeAPI.ShowVictoryOrDefeat(true);
        Button next = _game.View<GameModePanel_ViewBinding>().NextButton;
        _game.RunUntil(() => _game.IsSeen(next), atMostSeconds: 10);
        _game.Click(next);
        _game.WaitForReward();
        _game.Run(1);
        List<FlightInitSystem> shown = Scene.Collect<FlightInitSystem>();
        // Exactly one aircraft may be left in the scene, the one on show, so those of the battle
        // must be gone by now.
        Assert.Equal(InstanceNetType.BattleReward, Assert.Single(shown).InstanceNetType);
        Vector3 place = shown[0].GetPosition();
        _game.Run(3);
        Assert.Equal(place, shown[0].GetPosition());   // it has no pilot, and must not fall

        Assert.Equal(1, _game.GoOnToGarage());
        Assert.Empty(_game.Errors);
    }

    private Flight TakeOff(string name)
    {
        // The numbers must be chosen before the clicks below start the battle, and the test counts
        // on two enemy aircraft: one to shoot down and one to do the shooting.
        BattleSteps.Choose("capturezone", ("FriendTankNum", 0), ("EnemyTankNum", 1), ("FriendFlightNum", 2), ("EnemyFlightNum", 2));
        _game.Click(_game.View<GaragePanel_ViewBinding>().StartBattleButton);
        _game.Click(_game.View<ModeSelectPanel_ViewBinding>().CardGrid.Children[0]);
        _game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.BATTLE_CONFIG), atMostSeconds: 5);
        _game.Confirm();

        _game.Click(_game.View<CaptureZonePanel_ViewBinding>().ChangeVehicleButton);
        _game.Run(0.5f);
        VehiclePickPanel_ViewBinding pick = _game.View<VehiclePickPanel_ViewBinding>();
        // Single fails unless exactly one visible vehicle card bears the name, so a missing or
        // doubled card is noticed here.
        _game.Click(pick.VPCardList.GetVisualDescendants().OfType<Control>().Single(card => card.Classes.Contains("vehicle") && card.IsVisible && GarageVisit.NameOn(card) == name));
        _game.Click(pick.VPConfirmButton);
        _game.Run(0.5f);
        _game.Deploy();
        _game.RunUntil(static () => BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 20);
        // While this counter is above zero the aircraft is protected and could not be shot down.
        // The wait comes second because it reads the vehicle and pawn of every player, which must
        // exist by then.
        _game.RunUntil(static () => BattleSteps.Players.TrueForAll(static player => player.Vehicle!.basePawn!.GodModeBuffCounter == 0), atMostSeconds: 20);
        return new Flight((FlightInitSystem)BattleSteps.Player.Vehicle!);
    }
}
