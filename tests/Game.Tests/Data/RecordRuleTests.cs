/*
 * Checks the rules of single records: repair cost, damage per minute, shared parts, the vehicle
 * catalogue and crew skills. The first three tests work on plain objects without a running game.
 * The last two start a HeadlessGame, since they go through managers reached by a static Instance,
 * and the using declaration ends that game with the test.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Data;

/// <summary>Rules for vehicles, guns and crews, without a battle around them.</summary>
public sealed class RecordRuleTests
{
    /// <summary>
    /// The price is 950 per rank: rank 5 gives 4750, and a quarter of that online is 1187.5,
    /// expected as 1188. For rank 3 the quarter is 712.5, expected as 712, so halves go to the even
    /// neighbour. A negative extra cost makes the repair free, even -1 against the 6650 of rank 7.
    /// </summary>
    [Theory]
    [InlineData(5, 0, 4750, 1188)]
    [InlineData(3, 0, 2850, 712)]
    [InlineData(7, -1, 0, 0)]
    [InlineData(1, -10000, 0, 0)]
    public void Repairs_cost_by_tier_and_less_online(int rank, int extra, int offline, int online)
    {
        var vehicle = new VehicleInfo { rank = rank, extraRepairCost = extra };
        Assert.Equal((offline, online), (vehicle.GetRepairCost(isMultiplayer: false), vehicle.GetRepairCost(isMultiplayer: true)));
    }

    /// <summary>
    /// At 240 damage a shot, the plain gun fires 60 / 8 times a minute: 1800. The slot gun fires 3
    /// shots in 8 + 2 * 0.5 = 9 seconds, the advance gun 5 in 20 + 5 * 2 = 30, the drum 3 in 3 * (9
    /// + 1) = 30. An energy gun and one left at its defaults must give 0.
    /// </summary>
    public static TheoryData<TankFireParameter, float> Guns => new()
    {
        { new TankFireParameter { ReloadTime = 8 }, 1800 },
        { new TankFireParameter { ReloadTime = 8, hasSlot = true, slotCount = 2, slotDuration = 0.5f }, 4800 },
        { new TankFireParameter { fireState = FireState.Advance, advanceFireClass = { MaxSmallAmmo = 5, SmallReloadTime = 2, LargeReloadTime = 20 } }, 2400 },
        { new TankFireParameter { fireState = FireState.Drum, drumFire = { fireDuration = 1, reloadTime = [9, 9, 9] } }, 1440 },
        { new TankFireParameter { fireState = FireState.Energy }, 0 },
        { new TankFireParameter(), 0 }
    };

    [Theory, MemberData(nameof(Guns))]
    public void Damage_per_minute_counts_every_wait(TankFireParameter gun, float expected)
    {
        gun.bulletData = [new PenetrateBullet { damage = 240 }];
        Assert.Equal(expected, Assert.Single(gun.GetDpm()));
    }

    [Fact]
    public void A_vehicle_that_changes_a_shared_part_gets_one_of_its_own()
    {
        var engine = new SharedEngineData { maxSpeed = 50 };
        var turret = new SharedTurretData { turretParameter = { turretDegreesPerSecond = 20 } };
        VehicleTextData one = Vehicle(), other = Vehicle();

        // The getter hands out a copy here: changing it leaves the vehicle at 20 until
        // SetTurretParam stores it. Both vehicles start from the same shared turret and engine, so
        // a write that reached those would show in the other one.
        TurretParameter faster = one.GetTurretParam();
        faster.turretDegreesPerSecond = 99;
        Assert.Equal(20, one.GetTurretParam().turretDegreesPerSecond);
        one.SetTurretParam(faster);
        TankControllerParameter drive = one.GetEngineParam().Clone();
        (drive.maxSpeed, drive.Mass) = (70, 40000);
        one.SetEngineParam(drive);

        Assert.Equal((99, 70, 40000), (one.GetTurretParam().turretDegreesPerSecond, one.GetEngineParam().maxSpeed, one.GetMass()));
        Assert.Equal((20, 50, 30000), (other.GetTurretParam().turretDegreesPerSecond, other.GetEngineParam().maxSpeed, other.GetMass()));

        VehicleTextData Vehicle() => new() { sharedTurretData = turret, PTCParameter = { sharedEngineData = engine, Mass = 30000 } };
    }

    [Fact]
    public void The_catalogue_keeps_the_first_of_two_and_the_room_replaces_it_all()
    {
        using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("managers").Add<MapDataManager>().Object.Add<VehicleInfoManager>());
        VehicleInfoManager catalogue = VehicleInfoManager.Instance;
        VehicleInfo tank = Make("Tank"), twin = Make("Tank"), ship = Make("Ship"), old = Make("Old plane");
        ship.preferSpawnPoint = ESpawnPointType.OnWater;
        old.type = VehicleInfo.Type.Aviation;

        // The twin is refused because its name is taken, and the aircraft with the logged error
        // that is checked below.
        Assert.Equal([true, false, true, false], new[] { tank, twin, ship, old }.Select(catalogue.TryAddPersistentExtraVehicleInfo));
        Assert.False(catalogue.RemovePersistentExtraVehicleInfo(twin));
        Assert.Equal([tank], catalogue.GetAllDriveableVehicleList(ignoreModule: true));
        // Without the key check, an unknown guid falls back to the first vehicle.
        Assert.Same(tank, catalogue.GetVehicleInfoByGuid("unknown", checkKey: false));
        // The ship was given just a name, so its guid key follows from that name in lower case.
        Assert.Same(ship, catalogue.GetVehicleInfoByGuid("ship", checkKey: true));
        Assert.Contains("Old Game File", Assert.Single(game.Errors));

        VehicleInfo guest = Make("Guest");
        // A provider hides the persistent vehicles without deleting them: "Tank" is unknown until
        // the provider is cleared.
        catalogue.SetVehicleProvider(new VehicleInfoListProvider([guest]));
        Assert.Same(guest, catalogue.GetVehicleInfoByName("Tank", checkKey: false));
        Assert.Null(catalogue.GetVehicleInfoByName("Tank", checkKey: true));
        catalogue.ClearVehicleProvider();
        Assert.Same(tank, catalogue.GetVehicleInfoByName("Tank", checkKey: true));

        static VehicleInfo Make(string name) => new() { vehicleName = name };
    }

    [Fact]
    public void Crew_members_teach_what_their_friendship_allows()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        var crew = new CrewData { guid = "test", upgradableSkillContents = [Level(0, 50, 20), new UpgradableSkillContent(), Level(60)] };
        CrewManager.Instance.AddCrew(crew);
        // Picks the second skill of the first level, which needs 50. Below that, the level falls
        // back to a skill already unlocked: at 30 to the one for 20, not the one for 0. The empty
        // level adds nothing.
        AchievementManager.Instance.SetCommanderSkillIndex("test", 0, 1);
        Assert.Equal([0], Picked(friendship: 0));
        Assert.Equal([20], Picked(friendship: 30));
        Assert.Equal([50, 60], Picked(friendship: 70));

        CommonDataManager.Instance.GetMiscSetting().commanderCrewBuff = EToggleOption.closed;
        Assert.Empty(Picked(friendship: 70));

        int[] Picked(float friendship)
        {
            // Friendship is added up, so it is reset first to make the calls independent of each
            // other.
            AchievementManager.Instance.ResetCommanderFriendship("test");
            AchievementManager.Instance.AddCommanderFriendship("test", friendship);
            return [.. crew.GetPickedSkillRefs().Select(skill => int.Parse(skill.className))];
        }

        static UpgradableSkillContent Level(params int[] requirements) => new()
        {
            skills = [.. requirements.Select(needed => new FriendShipUnlockSkill { friendshipRequirement = needed, crewSkillRef = new CrewSkillBuffRef { className = $"{needed}" } })]
        };
    }
}
