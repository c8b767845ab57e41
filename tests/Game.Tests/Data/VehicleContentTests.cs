/*
 * Loads the vehicles and crews that ship with the game and checks that their data fits together
 * and is balanced. The vehicle test scans the assets, loads the data of each vehicle in the
 * roster, passes it to Check, and then compares guns and health across vehicles. Loading needs
 * game frames, so tasks go through Wait, which runs the headless game until they complete. Sounds
 * are checked by guid against the events of two sound banks. Both tests end by asserting that the
 * game logged no errors.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>Checks the game's own vehicles and crews.</summary>
public sealed class VehicleContentTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so the tests do not share a game.
    /// </summary>
    private readonly HeadlessGame _game = HeadlessGame.Start(1);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Every_vehicle_of_the_game_can_fight_and_none_is_hopeless()
    {
        // The scan must finish before the catalogue is read.
        Wait(AssetBundleManager.RunInitialScanAsync());
        List<VehicleInfo> vehicles = [.. Roster.All];
        Assert.True(vehicles.Count >= Roster.Count, $"only {vehicles.Count} vehicles are in the catalogue");
        Assert.All(vehicles, info => Assert.False(info.isExtraFile, $"{info.GetVehicleName()} counts as a mod"));
        HashSet<string> sounds = SoundsThere();
        // Loaded once and kept by vehicle, because the comparisons below need the data of the
        // other vehicles too.
        var all = vehicles.ToDictionary(info => info, info => Wait(VehicleTextDataManager.AsyncLoadCommonVehicleTextData(info))!);

        Assert.All(all, vehicle => Check(vehicle.Key, vehicle.Value, sounds));
        BuiltInSoundConfig common = GameRoot.GlobalCoreConfig.builtInSoundConfig;
        BeHitSoundConfig hits = common.beHitSoundConfig;
        Assert.All([hits.beHitEvent, hits.beHitRicochetEvent, hits.beHitNotPiercedEvent, common.defaultTurretSndxSoundData!.turretTurnEvent, common.reloadSoundParam.soundData!.reloadEvent],
            sound => Assert.Contains(sound.guid, sounds));

        // Compare only guns that are loaded shot by shot, by their damage per minute.
        all = all.Where(vehicle => vehicle.Value.GetTankFireParam() is { isSimpleFireState: true, bulletData: [PenetrateBullet, ..] }).ToDictionary();
        VehicleTextData[] early = [.. all.Where(vehicle => vehicle.Key.rank is >= 3 and <= 7).Select(vehicle => vehicle.Value)];
        float usual = early.Average(data => data.GetTankFireParam().GetDpm()[0]);
        // The average includes the vehicle itself. If it is 2000, the allowed range is 1300 to
        // 2500.
        Assert.All(early, data => Assert.InRange(data.GetTankFireParam().GetDpm()[0], usual * 0.65f, usual * 1.25f));

        // Each vehicle must have fair opponents near its rank: on average, they need three to nine hits to destroy it.
        foreach ((VehicleInfo info, VehicleTextData data) in all)
        {
            // A vehicle of rank 5 is measured against ranks 4 to 6, itself included. With 1200
            // health and 240 average damage it takes 5 hits.
            float damage = all.Where(other => Math.Abs(other.Key.rank - info.rank) <= 1).Average(other => (float)other.Value.GetTankFireParam().bulletData[0].damage);
            Assert.InRange(data.PSParameter.Health / damage, 3, 9);
        }

        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Somebody_can_command_them_and_has_a_face()
    {
        Wait(AssetBundleManager.RunInitialScanAsync());
        Assert.NotEmpty(CrewManager.Instance.GetCrews());
        Assert.All(CrewManager.Instance.GetCrews(), crew =>
        {
            Assert.NotNull(Wait(CrewManager.Instance.AsyncLoadBasicAvatar(crew)));
            Assert.NotNull(Wait(CrewManager.Instance.AsyncLoadInGameAvatar(crew)));
            Assert.True(crew.crewName.GetDisplayName().Length > 0 && crew.crewDescription.GetDisplayName().Contains(' '));
        });
        Assert.Empty(_game.Errors);
    }

    private void Check(VehicleInfo info, VehicleTextData data, HashSet<string> sounds)
    {
        Assert.InRange(info.rank, VehicleInfoManager.MinRank, VehicleInfoManager.MaxRank);
        Transform model = Wait(AssetSys.Scheduler!.LoadAssetAsync<SceneObject>(info.GetModelBundleName()))!.Asset.Transform;
        // These paths are plain strings in the vehicle data, so renaming an object in the model
        // breaks them without a compile error.
        string[] places = [.. data.engineSmokeParams.Select(smoke => smoke.engineSmokePath), .. data.botPointParams.Select(point => point.botPointPath)];
        Assert.All(places, place => Assert.NotNull(model.Find(place)));

        TankFireParameter gun = data.GetTankFireParam();
        Assert.Contains(gun.bulletData, shell => shell.damage > 0);
        Assert.All(gun.bulletData, shell => Assert.True(shell.caliber > 0 && shell.Name.Length > 0));
        Assert.True(gun.AmmoCount >= 6 && gun.zoomProfileData is not null);
        // Energy guns may lack a bullet sound; the short circuit keeps them from being looked up.
        Assert.True(gun.isEnergyFireState || AllIn(sounds, gun.sndxBulletSound!), "the gun is mute");

        TurretParameter turret = data.GetTurretParam();
        Assert.True(turret.UpMaxDegree + turret.DownMaxDegree > 5 && turret.turretDegreesPerSecond > 5 && turret.GetMaxTurretPositiveAngle() > 2);

        TankControllerParameter drive = data.GetEngineParam();
        Assert.True(data.ShipControllerParameter.isShip || AllIn(sounds, drive.vehicleEngineSndxSoundData!), "the engine is mute");
        // A model without this node has no wheels to measure, so the physical checks below are
        // skipped.
        if (model.Find("VehicleDynamics/LeftWheels") is not { } left)
            return;

        // The wheels must carry the vehicle, and push hard enough for its speed against the air.
        WheelCollider wheel = drive.TankWheelCollider!.Get<WheelCollider>()!;
        // Counts one side and doubles it, so the right side must have as many wheels as the left.
        int wheels = left.ChildCount * 2;
        // Torque divided by radius is the force of one wheel. The curve is read at top speed, and
        // dividing by the mass turns the force into an acceleration.
        float push = drive.engineTorque / wheel.Radius * wheels, atTopSpeed = push * drive.engineTorqueCurve.Evaluate(drive.maxSpeed) / data.GetMass();
        // Dividing by 3.6 turns km/h into m/s: at 72 km/h and a drag of 0.1, the engine must still
        // give more than 20 * 0.1 = 2 m/s².
        Assert.True(atTopSpeed > data.GetDrag() * drive.maxSpeed / 3.6f, "it never reaches its top speed");
        // The springs must hold the weight at half their travel. 30000 kg weigh 294000 N, so 12
        // wheels need more than 24500 N each.
        Assert.True(wheel.SuspensionSpring.Spring * wheel.SuspensionDistance / 2 * wheels > data.GetMass() * 9.8f, "it lies on its belly");
    }

    /// <summary>
    /// Single events may be empty, but a resource with none filled in counts as mute and fails.
    /// </summary>
    private static bool AllIn(HashSet<string> sounds, AbstractSndxResource resource) =>
        resource.GetEvents().All(sound => sound.IsEmpty || sounds.Contains(sound.guid)) && resource.GetEvents().Any(sound => !sound.IsEmpty);

    private HashSet<string> SoundsThere() =>
    [
        .. new[] { "vehicles.bank", "weapons.bank" }
            .SelectMany(bank => Wait(AssetSys.Scheduler!.LoadAssetAsync<SoundBank>(bank))!.Asset.Events)
            .Select(sound => sound.Guid)
    ];

    private T Wait<T>(Task<T> task)
    {
        // The cast selects the overload for a plain Task; without it this method would call itself
        // without end.
        Wait((Task)task);
        // Rethrows the exception of a failed load as it is, not wrapped in an AggregateException.
        return task.GetAwaiter().GetResult();
    }

    private void Wait(Task task) => _game.RunUntil(() => task.IsCompleted, atMostSeconds: 60);
}
