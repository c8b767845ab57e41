/*
 * Puts three aircraft into one package, starts a game that loads it, and checks that the two with
 * spoiled guns are refused while the third flies and fires. FilesOf builds each aircraft from the
 * content of bf109g under a new id and lets a callback damage its gun data. The package has to be
 * dropped into the home folder before the Airspace is created, because the game reads it as it
 * starts.
 */
using System.Numerics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>Third-party aircraft, with the model of one of the game's.</summary>
public sealed class PackageAircraftTests : IDisposable
{
    private readonly OwnHome _home = new();

    /// <summary>Registers the names of record types, since the test packs records before it starts a game.</summary>
    static PackageAircraftTests() => TypeNames.AddAll(typeof(GameStart).Assembly);

    public void Dispose() => _home.Dispose();

    [Fact]
    public void Those_that_could_not_fire_are_refused_by_name_and_the_sound_one_flies_on()
    {
        _home.Drop("Universal_Squadron.modpack", OwnHome.Zip(
        [
            (ModPackageInfo.FileName, RecordJson.WriteBytes(TestPackages.Info("test.squadron"))),
            .. FilesOf("sound", static _ => { }),
            .. FilesOf("muzzleless", static guns => guns.firePoints = [.. guns.firePoints, "One more"]),
            .. FilesOf("beltless", static guns => guns.bulletAssemble!.bullets = [])
        ]));
        using var air = new Airspace();
        air.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        Flight sound = air.Launch("sound", Vector3.UnitY * 1000);

        // Each broken aircraft must vanish within five seconds and leave exactly one error that
        // holds both its id and its fault. A second matching error fails the test just as a
        // missing one does.
        foreach ((string id, string fault) in ((string, string)[])[("muzzleless", "fire points"), ("beltless", "belt")])
        {
            BaseInitSystem broken = CreateVehicleUtility.CreatePlayer(TestField.Info(id), Vector3.Zero, Quaternion.Identity)!;
            air.Game.RunUntil(() => broken.IsGone, atMostSeconds: 5);
            Assert.Single(air.Game.Errors, error => error.Contains(id) && error.Contains(fault));
        }

        sound.Parts.SetFirePressed(guns: true, bombs: false, rockets: false);
        air.Game.Run(0.5f);

        Assert.NotEmpty(BulletManager.Instance.GetBulletComponents());
        Assert.Equal("7.92 mm", sound.Parts.fireSystems[0].bulletDataList[0].Name);
        // Two errors in all, one for each refused aircraft, so the sound one has added none.
        Assert.Equal((true, 2), (sound.Unit.IsAlive, air.Game.Errors.Count));
    }

    private static (string Name, byte[] Content)[] FilesOf(string id, Action<FlightFireData> spoil)
    {
        string content = Path.Combine(GamePaths.GameData, "..", "..", "content"), built = Path.Combine(GamePaths.GameData, "BuiltInRes", "vehicles");
        string file = Path.Combine(TestHome.NewFolder(), $"{id}.json");
        // The quotes are part of the search, so a longer string that merely contains bf109g keeps
        // its value.
        File.WriteAllText(file, File.ReadAllText(Path.Combine(content, "aircraft", "bf109g.json")).Replace("\"bf109g\"", $"\"{id}\"").Replace("Bf 109 G", id));
        var records = new AircraftRecords(new Airframe(SourceFile.Read<AircraftFile>(file)), gun => SourceFile.Read<GunTypeFile>(Path.Combine(content, $"{gun}.json")));
        FlightTextData numbers = records.Numbers();
        // The sound aircraft is recognised by this name once its guns have fired, which shows that
        // the package's own numbers are in use.
        numbers.flightFireDatas[0].Bullets[0].Name = "7.92 mm";
        // The damage goes into the second gun group; the first, which carries the changed bullet
        // name, stays whole.
        spoil(numbers.flightFireDatas[1]);
        return
        [
            ($"{id}.vehicleinfo", RecordBundle.Pack(records.Entry())),
            ($"{id}.data", RecordBundle.Pack(numbers)),
            ($"{id}_pre.clientextramesh", File.ReadAllBytes(Path.Combine(built, "bf109g_pre.clientextramesh"))),
            ($"{id}_thumbnail.sprite", File.ReadAllBytes(Path.Combine(built, "bf109g_thumbnail.sprite")))
        ];
    }
}
