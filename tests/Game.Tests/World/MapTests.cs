/*
 * Checks the water level in River Valley and in the garage, and how the proving ground is offered
 * and how it reports hits. The tests share a Battlefield but enter a map only where they need one;
 * the test of the map choice works from the garage's form.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>River Valley's water, and the special rules of the proving ground.</summary>
public sealed class MapTests : IDisposable
{
    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_river_is_water_to_the_game_and_does_not_follow_the_player_into_the_garage()
    {
        _field.Enter(new PlainMode());
        _field.Game.Run(0.1f);
        List<TerrainCollider> grounds = Scene.Collect<TerrainCollider>();
        // Backdrop terrain is taken out first, so that exactly one collider, the playable ground,
        // remains for Single.
        grounds.RemoveAll(TerrainManager.IsBackdrop);
        float[] heights = Assert.Single(grounds).Field!.Heights;
        // Only the height matters to the question, so X and Z stay 0. Between 0.5 and 10 percent
        // of the samples must be under water: fewer would mean no river, more a flooded valley.
        Assert.InRange(heights.Count(height => OceanManager.Instance.IsUnderSea(new Vector3(0, height, 0))) / (float)heights.Length, 0.005f, 0.1f);

        // The garage has water of its own, lower than the floor of the hall.
        float river = OceanManager.Instance.GetSeaLevel();
        _field.Leave();
        Assert.NotEqual(river, OceanManager.Instance.GetSeaLevel());
        Assert.False(OceanManager.Instance.IsUnderSea(Vector3.Zero));
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void The_proving_ground_can_be_chosen_but_is_never_proposed()
    {
        MapDataManager maps = MapDataManager.Instance;
        Assert.Equal("proving-ground", maps.GetMapList(MapData.Mode.HostRandom)[^1].guid);
        // Forty draws make it unlikely that a map which can be drawn stays unseen.
        Assert.DoesNotContain("proving-ground", Enumerable.Range(0, 40).Select(_ => maps.GetRandomEnabledMap(MapData.Mode.HostRandom)!.guid));

        _field.Game.OpenForm(new CaptureZoneGameMode());
        _field.Game.Confirm();
        Assert.False(maps.currentMap!.isForPractice);
    }

    [Fact]
    public void Plates_on_the_proving_ground_tell_the_player_whether_a_shell_got_through()
    {
        _field.Enter(new PlainMode(), "proving-ground");
        List<ProvingPlate> plates = Scene.Collect<ProvingPlate>();
        OfflineMainBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(1, null);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(TestField.Info("t34_85"), plates[0].Transform.Position + new Vector3(0, 1, -40), Quaternion.Identity);
        _field.Game.RunUntil(() => player.IsAlive, atMostSeconds: 30);
        TankFire gun = ((VehicleInitSystem)player.Vehicle!).vehicleComponents.mainTankFire!;

        // The thinnest plate must let the shell through and the thickest must stop it. StartsWith
        // tells the two texts apart, as "No penetration" doesn't begin with "Penetration".
        Assert.StartsWith("Penetration", Verdict(plates.MinBy(plate => plate.armor)!));
        Assert.StartsWith("No penetration", Verdict(plates.MaxBy(plate => plate.armor)!));
        Assert.Empty(_field.Game.Errors);

        string? Verdict(ProvingPlate plate)
        {
            // The shell flies along +Z at a point 1 m above the plate's origin, whatever way the
            // tank's gun points.
            FiringRange.Launch(gun, gun.bulletDataList.OfType<PenetrateBullet>().First(), plate.Transform.Position + Vector3.UnitY, Vector3.UnitZ, 20, plate.armor);
            _field.Game.Run(1);
            // The label is shared by all plates, so the text has to be read before the next shot
            // replaces it.
            return _field.Game.View<GameDialog_ViewBinding>().ToastLabel.Text;
        }
    }
}
