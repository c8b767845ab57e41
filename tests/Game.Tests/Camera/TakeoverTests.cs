using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Cameras;

/// <summary>The player drives a friend's tank for a while.</summary>
public sealed class TakeoverTests : IDisposable
{
    private readonly Battlefield _field = new();
    private readonly VehicleInitSystem _own, _friend;

    public TakeoverTests()
    {
        _field.Enter(new PlainMode());
        GameModeManager.Instance.LoadBattleUI(null);
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        HudField.Block(SceneLayers.TerrainLayer, new Vector3(0, 199, 0), new Vector3(600, 2, 600));
        _own = CreateVehicleUtility.CreateTankPlayer(TestField.Info("is3"), new Vector3(0, 200.3f, -100), Quaternion.Identity);
        _friend = CreateVehicleUtility.CreateTankBot(TestField.Info("su100"), new Vector3(10, 200.3f, 100), Turn.Euler(0, 180, 0), GameDataManager.PlayerTeam, isIdle: true);
        Game.RunUntil(() => _own.IsLoaded && _friend.IsLoaded && _own.vehicleComponents.playerCamera is not null, atMostSeconds: 10);

        // The intro flight is for new vehicles, not for one in the middle of a fight.
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = true.ToOption();
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.EndWithoutErrors(Game);

    [Fact]
    public void The_button_leads_back()
    {
        TakeOver();
        Game.Click(Game.Screen<TankUICtrl>().GetView()!.skillGroup.GetLogicalDescendants().OfType<CommonTouchBar>().Single(Game.IsSeen));
        ExpectPlayerIn(_own, namedVehicles: [_friend]);
    }

    [Fact]
    public void The_death_of_the_friend_leads_back()
    {
        TakeOver();
        _friend.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(5);
        ExpectPlayerIn(_own, namedVehicles: []);
    }

    [Fact]
    public void The_death_of_the_own_tank_gives_the_friend_back_to_its_bot_and_shows_the_wreck()
    {
        TakeOver();
        _own.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(1);
        Assert.False(PossessionService.IsActive || _friend.IsLocalPlayer() || Game.IsOpen<TankUICtrl>());
        Assert.InRange(Vector3.Distance(CamManager.Instance.GetGameCamera()!.Transform.Position, _own.GetPosition()), 0, 25);
        Assert.Empty(TankUISkillComponent.SkillsOf(_friend).OfType<BackToSourceVehicleSkill>());
    }

    [Fact]
    public void What_the_player_did_in_a_tank_is_paid_wherever_he_sits_at_its_end()
    {
        BattleRewardData.battleRewardQueue.Clear();
        VehicleInitSystem enemy = CreateVehicleUtility.CreateTankBot(TestField.Info("su100"), new Vector3(-40, 200.3f, 100), Quaternion.Identity, TeamAPI.GetEnemyTeam(), isIdle: true);
        Game.RunUntil(() => enemy.IsLoaded, atMostSeconds: 10);
        _own.vehicleComponents.mainTankFire!.DestroyVehicle(enemy);
        PossessionService.Possess(_own, _friend);
        Game.Run(60);
        Assert.Empty(BattleRewardData.battleRewardQueue);

        _own.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _friend.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Game.Run(0.1f);
        // Only one reward: the friend's tank had done nothing.
        Assert.Equal(("is3", 1), (Assert.Single(BattleRewardData.battleRewardQueue).vehicleGuid, BattleRewardData.battleRewardQueue.Peek().destroyCount));

        // A minute in the friend's tank does not count as one in the player's own.
        Assert.InRange(BattleRewardData.battleRewardQueue.Peek().battleResult.usedSeconds, 0, 30);
        BattleRewardData.battleRewardQueue.Clear();
    }

    [Fact]
    public void The_end_of_the_battle_leads_back()
    {
        TakeOver();
        PossessionService.Unpossess(EUnpossessReason.BattleEnd);
        ExpectPlayerIn(_own, namedVehicles: [_friend]);

        // A player who leaves the battle in the friend's tank is paid for his own, and has no result for the friend's, in which he has done
        // nothing.
        Assert.True(PossessionService.Possess(_own, _friend));
        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(1, Game.GoOnToGarage());
        Assert.False(PossessionService.IsActive);
    }

    [Fact]
    public void Dust_track_marks_and_the_sounds_of_turret_and_gun_go_with_the_player()
    {
        Assert.True(HasWhatPlayersHave(_own));
        Assert.False(HasWhatPlayersHave(_friend));
        TakeOver();
        Assert.False(HasWhatPlayersHave(_own));
        Assert.True(HasWhatPlayersHave(_friend));
        PossessionService.Unpossess(EUnpossessReason.Manual);
        ExpectPlayerIn(_own, namedVehicles: [_friend]);
        Assert.True(HasWhatPlayersHave(_own));
        Assert.False(HasWhatPlayersHave(_friend));
    }

    /// <summary>Whether the tank has the components of a player's tank: either all or none.</summary>
    private static bool HasWhatPlayersHave(VehicleInitSystem tank)
    {
        bool[] found = [Has<WheelParticleComponent>(), Has<WheelSkid>(), Has<TurretSndxSoundModule>()];
        return Assert.Single(found.Distinct());
        bool Has<T>() => tank.Entity!.Components.OfType<T>().Any();
    }

    private void TakeOver()
    {
        ExpectPlayerIn(_own, namedVehicles: [_friend]);
        Assert.True(PossessionService.Possess(_own, _friend));
        Game.Run(0.1f);
        Assert.Equal(EPlayerCameraMode.GroundThirdPerson, _friend.vehicleComponents.playerCamera!.ModeStack!.ActiveMode);
        ExpectPlayerIn(_friend, namedVehicles: [_own]);
    }

    private void ExpectPlayerIn(VehicleInitSystem tank, VehicleInitSystem[] namedVehicles)
    {
        Game.Run(1.5f);
        Assert.Same(tank, BaseInitSystem.MainPlayer);
        Assert.Same(tank, Game.Screen<TankUICtrl>().vehicleInitSystem);
        Assert.True(Game.IsOpen<VehicleBaseUICtrl>());
        Assert.InRange(Vector3.Distance(CamManager.Instance.GetGameCamera()!.Transform.Position, tank.GetPosition()), 0, 25);

        // The arrow is the only mark with a view range. The player's own tank stands south of the friend's.
        Control[] marks = [.. MinimapUtil.GetOverlay(Game.View<GameModePanel_ViewBinding>().root).Children.OfType<Panel>().Where(Game.IsSeen)];
        Control arrow = marks.Single(static mark => UDocUIUtil.FindElement<Control>(mark, "view-range") is not null);
        RectF map = MinimapUtil.ComputeWorldBounds(0);
        Assert.Equal(1 - (tank.GetPosition().Z - map.Y) / map.Height, FractionPanel.GetY(arrow), tolerance: 0.01);

        IEnumerable<string?> plates = Game.View<NameplatePanel_ViewBinding>().root.GetLogicalDescendants().OfType<TextBlock>()
            .Where(label => label.Name == "plate-vehicle" && Game.IsSeen(label)).Select(static label => label.Text);
        Assert.Equal(namedVehicles.Select(static named => named.VehicleInfo!.GetDisplayName()), plates);
    }
}
