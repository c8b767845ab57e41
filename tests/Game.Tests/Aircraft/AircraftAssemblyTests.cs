/*
 * Tests how an aircraft is put together, refused, removed and damaged, in a full game without a
 * screen. Airspace supplies the game and finished aircraft, while the assembly tests call
 * CreateVehicleUtility themselves to get hold of a unit that is still loading. Flight data is held
 * in a static cache that outlives a test, so tests that alter or reload it call ClearAssets.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Aircraft;

public sealed class AircraftAssemblyTests
{
    [Theory]
    [InlineData("fire points")]
    [InlineData("belt")]
    [InlineData("turret")]
    public async Task An_aircraft_whose_numbers_do_not_fit_its_model_is_refused_by_name_and_others_fly_on(string fault)
    {
        using var air = new Airspace();
        Flight other = air.Launch("il2", Vector3.UnitY * 1000);
        VehicleInfo info = TestField.Info("bf109g");
        // The data is loaded ahead of the aircraft so that it can be spoilt in the cache; the
        // assembly below then meets the altered object.
        Task<FlightTextData?> load = VehicleTextDataManager.AsyncLoadCommonFlightTextData(info);
        air.Game.RunUntil(() => load.IsCompleted, atMostSeconds: 5);
        FlightTextData data = (await load)!;
        // Each fault breaks the match between data and model or leaves something empty: a fire
        // point too many, a belt without shells, a turret entry without content.
        if (fault == "fire points")
            data.flightFireDatas[1].firePoints = [.. data.flightFireDatas[1].firePoints, "One more"];
        else if (fault == "belt")
            data.flightFireDatas[1].bulletAssemble = new FlightBulletAssemble();
        else
            data.flightTurretDatas.Add(new FlightTurretData());

        BaseInitSystem broken = CreateVehicleUtility.CreatePlayer(info, Vector3.Zero, Quaternion.Identity)!;
        air.Game.RunUntil(() => broken.IsGone, atMostSeconds: 5);
        air.Game.Run(1);

        string error = Assert.Single(air.Game.Errors);
        Assert.Contains(info.GetVehicleName(), error);
        Assert.Contains(fault, error);
        // The refused aircraft must not stay behind as the main player, and the one launched
        // earlier must live on.
        Assert.Equal((true, null), (other.Unit.IsAlive, BaseInitSystem.MainPlayer));
        // Drops the spoilt data, which later tests would otherwise get.
        VehicleTextDataManager.ClearAssets();
    }

    [Fact]
    public void An_aircraft_that_is_removed_at_any_moment_of_its_assembly_leaves_nothing_behind()
    {
        using var air = new Airspace();
        // A first round of 200 frames, or 4 s, creates whatever stays for good after a first load,
        // so that the census does not count it as a leftover.
        RemoveAfter(frames: 200);
        (int Objects, int Entities) before = Census();

        int frames = 0;
        // Removes the aircraft after 0, 1, 2 and more frames until it was loaded in time. The body
        // checks the unfinished rounds; the check after the loop covers the last one.
        while (!RemoveAfter(frames++))
            Assert.Equal(before, Census());

        Assert.Equal(before, Census());
        Assert.Empty(Identity.GlobalTeamList);
        Assert.Empty(air.Game.Errors);
        BattleRewardData.battleRewardQueue.Clear();

        bool RemoveAfter(int frames)
        {
            // With an empty cache each round loads anew, so the removal can also fall into the
            // loading of the data.
            VehicleTextDataManager.ClearAssets();
            BaseInitSystem unit = CreateVehicleUtility.CreatePlayer(TestField.Info("ju88"), Vector3.Zero, Quaternion.Identity)!;
            for (int i = 0; i < frames; i++)
                air.Game.Run(Airspace.Frame);
            // Has to be read before the unit is destroyed.
            bool wasLoaded = unit.IsLoaded;
            unit.ManualDestroy();
            air.Game.Run(1);
            return wasLoaded;
        }

        static (int, int) Census() => (Scene.Collect<AircraftAttachment>(inactive: true).Count, GameWorldRunner.World!.Entities.Count);
    }

    [Theory]
    [InlineData(EInternalModuleType.Crew, 1f, ModuleKnockdownType.crew_number)]
    [InlineData(EInternalModuleType.Engine, 1f, ModuleKnockdownType.main_part)]
    [InlineData(EInternalModuleType.MainStructure, 0.7f, ModuleKnockdownType.none)]
    [InlineData(EInternalModuleType.MainStructure, 0.8f, ModuleKnockdownType.main_structure)]
    public void An_aircraft_is_lost_with_its_pilot_its_engines_or_its_frame(EInternalModuleType kind, float damage, ModuleKnockdownType verdict)
    {
        using var air = new Airspace();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        VehicleModuleManager modules = air.Launch("ju88", Vector3.UnitY * 1000).Unit.ModuleManager!;
        Assert.Equal(ModuleKnockdownType.none, modules.GetKnockdownType());

        // The damage is the share that is lost: 0.7 leaves 30 of 100 points, which the frame
        // survives, while 0.8 brings the aircraft down.
        foreach (InternalModule module in modules.InternalModules.Where(module => module.moduleType == kind))
            module.Component!.CurrentHitPoint = (int)(module.Component.MaxHitPoint * (1 - damage));
        // Runs after the points of all modules are set, so that the verdict rests on refreshed
        // states.
        modules.InternalModules.ForEach(static module => module.Component!.RefreshModuleState());

        Assert.Equal(verdict, modules.GetKnockdownType());
    }

    [Fact]
    public void A_broken_engine_stops_pushing_and_a_fire_chokes_the_other()
    {
        using var air = new Airspace();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flight flight = air.Launch("ju88", Vector3.UnitY * 1000);
        List<InternalModule> modules = flight.Unit.ModuleManager!.InternalModules;

        modules.First(static module => module.moduleType == EInternalModuleType.Engine).Component!.DoDamage(null, 10000);
        Assert.Equal([0, 1], Powers());
        VehicleOilFireBuff fire = RecycleClassManager.Get<VehicleOilFireBuff>();
        // The buff comes from a pool, so it gets its values before it is added.
        fire.RefreshProperty(10, modules.First(static module => module.moduleType == EInternalModuleType.OilTank), null);
        flight.Unit.VehicleBuffContainer!.AddBuff(fire);

        Assert.Equal([0, 0.5f], Powers());

        // Feeding in 1 yields the bare factor of each engine. Sorting makes the result independent
        // of which engine was hit: 0 for the broken one, then 1, or 0.5 during the fire.
        IEnumerable<float> Powers() => flight.Unit.GetEngines().Select(static engine => engine.EnginePowerBuffedCoff.GetBuffValue(1)).Order();
    }
}
