/*
 * Checks the plates above vehicles: who has one, which of its parts can be seen, and how it leaves
 * when a vehicle hides or dies. Tests spawn vehicles on a flat field, control their visibility
 * through Identity and let the game run briefly, because plates follow with a short delay. PlateOf
 * then looks for a visible plate by the vehicle's name, and a null result is how the tests
 * recognise that there is none.
 */
using System.Numerics;
using Avalonia;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Hud;

/// <summary>
/// Tests that look at plates call OpenDisplays first, because PlateOf reads the opened view. The
/// test of shot information needs just the Identity and leaves the HUD closed.
/// </summary>
public sealed class NameplateTests : IDisposable
{
    private readonly HudField _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Enemies_are_named_when_they_are_spotted_and_friends_always()
    {
        _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem enemy = _field.Spawn("is3", new Vector3(-8, 0, 60), TeamManager.GetEnemyTeam());
        VehicleInitSystem friend = _field.Spawn("su100", new Vector3(8, 0, 60), GameDataManager.PlayerTeam);
        enemy.GetIdentity()!.Hide();
        Game.Run(0.3f);
        Assert.Null(PlateOf(enemy));
        Assert.NotNull(PlateOf(friend));

        // Visible for one second: the plate is there after 0.25 s and gone after 1.25 s.
        enemy.GetIdentity()!.Show(1);
        Game.Run(0.25f);
        Assert.NotNull(PlateOf(enemy));
        Game.Run(1);
        Assert.Null(PlateOf(enemy));
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Drivers_read_above_an_enemy_what_their_own_shots_did_and_the_dead_read_everything()
    {
        VehicleInitSystem player = _field.SpawnPlayer();
        VehicleInitSystem friend = _field.Spawn("su100", new Vector3(8, 0, 60), GameDataManager.PlayerTeam);
        Identity enemy = _field.Spawn("is3", new Vector3(-8, 0, 60), TeamManager.GetEnemyTeam()).GetIdentity()!;
        enemy.Hide();
        enemy.ApplyShotInfo(friend.vehicleComponents.mainTankFire!, "Friend's");
        // A friend's hit reveals the enemy, but its text is withheld from a living player.
        Assert.Equal((null, false), (enemy.InfoText, enemy.IsHidden()));
        enemy.ApplyShotInfo(player.vehicleComponents.mainTankFire!, "Own");
        Assert.Equal("Own", enemy.InfoText);

        // From here on the player is dead, and the same call by the friend leaves its text.
        player.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        enemy.ApplyShotInfo(friend.vehicleComponents.mainTankFire!, "Friend's");
        Assert.Equal("Friend's", enemy.InfoText);
    }

    [Fact]
    public void Only_a_vehicle_that_dies_in_view_leaves_its_plate_for_a_moment()
    {
        _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem seen = _field.Spawn("is3", new Vector3(-8, 0, 60), TeamManager.GetEnemyTeam());
        VehicleInitSystem unseen = _field.Spawn("su100", new Vector3(8, 0, 60), TeamManager.GetEnemyTeam());
        // A sight of 100 seconds outlasts the test, so the plate can disappear only because of the
        // death.
        seen.GetIdentity()!.Show(100);
        unseen.GetIdentity()!.Hide();
        Game.Run(0.3f);
        seen.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        unseen.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);

        Game.Run(2.7f);
        // Counted from the death, the plate is still opaque after 2.7 s, half faded after 3.5 s
        // and gone after 4.2 s.
        Assert.Equal(1, PlateOf(seen)?.Opacity);
        Assert.Null(PlateOf(unseen));
        Game.Run(0.8f);
        // A missing plate counts as opacity 0 and fails, so the fade cannot be skipped.
        Assert.InRange(PlateOf(seen)?.Opacity ?? 0, 0.1, 0.9);
        Game.Run(0.7f);
        Assert.Null(PlateOf(seen));
    }

    /// <summary>One vehicle replaces another at once, as in a replay that jumps.</summary>
    [Fact]
    public void A_vehicle_that_takes_the_place_of_another_at_once_has_its_own_name()
    {
        _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem first = _field.Spawn("is3", new Vector3(0, 0, 60), GameDataManager.PlayerTeam);
        Game.Run(0.3f);
        Identity identity = first.GetIdentity()!;
        first.ManualDestroy();
        // No frame runs between the destruction and this spawn, so the HUD never sees the place
        // empty.
        VehicleInitSystem second = _field.Spawn("su100", new Vector3(0, 0, 60), GameDataManager.PlayerTeam);
        // The new vehicle takes over the same Identity, so a plate that looked only for a changed
        // Identity would keep the old name.
        Assert.Same(identity, second.GetIdentity());
        Game.Run(0.3f);
        Assert.NotNull(PlateOf(second));
    }

    [Fact]
    public void After_a_killing_hit_the_bar_of_lost_health_glides_away()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        VehicleInitSystem player = _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem enemy = _field.Spawn("is3", new Vector3(0, 0, 60), TeamManager.GetEnemyTeam());
        enemy.GetIdentity()!.Show(100);
        // Damage is dealt only after god mode has ended.
        Game.RunUntil(() => !GodModeUtil.IsGodMode(enemy), atMostSeconds: 30);
        Game.Run(0.3f);
        var vehicle = (BattleVehiclePawn)enemy.basePawn!;
        // 50 more than the enemy has left, so the hit kills whatever its health: with 1000 points
        // it deals 1050.
        vehicle.ApplyHitBoxDamage(player.vehicleComponents.mainTankFire, 1, vehicle.hp.Get() + 50);

        Game.Run(0.75f);
        // M11 is the horizontal scale of the bar. A value near 1 would mean that it has not moved
        // yet, and 0 that it vanished at once.
        Assert.InRange(PlateOf(enemy)!.Part<Control>("plate-hp-fade").RenderTransform!.Value.M11, 0.2, 0.8);
    }

    [Fact]
    public void Settings_hold_at_once()
    {
        _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem friend = _field.Spawn("su100", new Vector3(8, 0, 60), GameDataManager.PlayerTeam);
        Game.Run(0.3f);
        Assert.True(IsNamed());
        CommonDataManager.Instance.GetMiscSetting().isShowName = EToggleOption.closed;
        // Invoked by hand, because no settings screen is open in this test that could report its
        // closing.
        CommonDataManager.SettingCallbacks.OnSettingsClosed.Invoke();
        Game.Run(0.3f);
        Assert.False(IsNamed());

        // The plate itself must remain, as the null-forgiving access would throw without it. Only
        // the name may go.
        bool IsNamed() => Game.IsSeen(PlateOf(friend)!.Part<Control>("plate-nick"));
    }

    [Fact]
    public void In_a_crowd_the_plates_of_friends_give_way_and_those_of_enemies_never()
    {
        _field.SpawnPlayer();
        _field.OpenDisplays();
        VehicleInitSystem near = _field.Spawn("su100", new Vector3(0, 0, 200), GameDataManager.PlayerTeam);
        // Two metres to the side and 20 m behind the first friend, so that the two plates overlap
        // on the screen.
        VehicleInitSystem far = _field.Spawn("tiger_e", new Vector3(2, 0, 220), GameDataManager.PlayerTeam);
        Game.Run(0.5f);
        Assert.Equal((true, false), (PlateOf(near) is not null, PlateOf(far) is not null));

        VehicleInitSystem enemy = _field.Spawn("is3", new Vector3(-2, 0, 240), TeamManager.GetEnemyTeam());
        enemy.GetIdentity()!.Show(100);
        Game.Run(0.5f);
        // The enemy is farther away than both friends and still gets its plate, so side counts
        // before distance.
        Assert.Equal((true, false), (PlateOf(enemy) is not null, PlateOf(far) is not null));

        // Only the pointer of the enemy stays on the crosshair. The friend in front keeps his name, or the player would shoot him.
        Assert.Equal(0, PlateOf(enemy)!.Part<Control>("plate-names").Opacity);
        Assert.NotNull(PlateOf(near));

        // A friend behind the enemy gives way.
        near.GetRigidbody()!.Position += new Vector3(0, 0, 60);
        // The friend has moved from 200 m to 260 m and is now behind the enemy at 240 m.
        Game.Run(0.5f);
        Assert.Null(PlateOf(near));
    }

    [Fact]
    public void On_the_crosshair_an_enemys_hit_points_stay_without_the_names()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        _field.SpawnPlayer();
        _field.OpenDisplays();
        // Straight ahead of the player, who looks north, and therefore on the crosshair.
        VehicleInitSystem enemy = _field.Spawn("is3", new Vector3(0, 0, 240), TeamManager.GetEnemyTeam());
        enemy.GetIdentity()!.Show(100);
        Game.Run(0.5f);
        // IsVisible needs an opaque plate-names for the hit points too, so here just the nick is
        // gone and not the whole group.
        Assert.Equal((true, false), (IsVisible("plate-hp-fill"), IsVisible("plate-nick")));

        // Enemies elsewhere on the screen keep their names.
        enemy.GetRigidbody()!.Position += new Vector3(60, 0, 0);
        Game.Run(0.5f);
        Assert.Equal((true, true), (IsVisible("plate-hp-fill"), IsVisible("plate-nick")));

        // The names stay away, too, while another enemy covers the plate and it fades.
        enemy.GetRigidbody()!.Position -= new Vector3(57, 0, 0);
        // The enemy is now 60 - 57 = 3 m beside the line of sight at 240 m, which is still close
        // to the crosshair.
        Game.Run(0.5f);
        _field.Spawn("is3", new Vector3(0, 0, 200), TeamManager.GetEnemyTeam()).GetIdentity()!.Show(100);
        // Looks at 20 single frames, 0.4 s in all, because a name that flashes up during the fade
        // would escape one check at the end.
        for (int i = 0; i < 20; i++)
        {
            Game.Run(0.02f);
            Assert.False(Game.IsSeen(PlateOf(enemy)!.Part<Control>("plate-nick")));
        }

        Assert.Equal(0, PlateOf(enemy)!.Part<Control>("plate-names").Opacity);

        // The opacity must be exactly 1, so a part that is still fading in does not count as
        // visible.
        bool IsVisible(string part) => Game.IsSeen(PlateOf(enemy)!.Part<Control>(part)) && PlateOf(enemy)!.Part<Control>("plate-names").Opacity == 1;
    }

    /// <summary>The vehicle's nameplate if it is visible, or null.</summary>
    private Control? PlateOf(VehicleInitSystem vehicle)
    {
        // The first child of the view's root holds the plates. They are matched by the text of the
        // vehicle's name, so of two vehicles of the same type the first visible plate in the layer
        // is returned.
        var layer = (Panel)((Panel)Game.View<NameplatePanel_ViewBinding>().root).Children[0];
        return layer.Children.FirstOrDefault(plate => Game.IsSeen(plate) && plate.Part<TextBlock>("plate-vehicle").Text == vehicle.GetIdentity()!.VehicleName);
    }
}
