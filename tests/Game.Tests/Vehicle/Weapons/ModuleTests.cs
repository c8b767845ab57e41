/*
 * Breaks modules and crew of spawned tanks and checks the effects on driving, loading, fire and
 * survival, and how repairs undo them. A test spawns a tank, picks a module and takes points from
 * it, then lets the game run so that buffs for repair, fire or substitution can work. The results
 * are read from module states, from buffed coefficients and from the module manager. Time limits
 * matter, since crews begin to mend damage without being told.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>The effects of broken modules, and their repair.</summary>
public sealed class ModuleTests : IDisposable
{
    private readonly TestField _field = new();

    public void Dispose() => _field.EndWithoutErrors(_field.Game);

    /// <summary>
    /// A limit belongs to the worse state: 85 of 100 points are already Slight, while 86 are still
    /// Good.
    /// </summary>
    [Theory]
    [InlineData(100, 85, InternalModuleState.Slight)]
    [InlineData(100, 86, InternalModuleState.Good)]
    [InlineData(100, 50, InternalModuleState.Middle)]
    [InlineData(100, 30, InternalModuleState.Critical)]
    [InlineData(100, 10, InternalModuleState.Serious)]
    [InlineData(100, 0, InternalModuleState.Destroyed)]
    public void Lost_points_show_as_a_state(int all, int left, InternalModuleState state)
    {
        // The maximum is set to a round number, so that the points left can be read as percentages
        // whatever the tank's own data say.
        InternalModuleComponent engine = Find(_field.Spawn("t34_85"), EInternalModuleType.Engine);
        ((InternalModule)engine.Mono!).RefreshHitPoint(all);
        // Break expects the points to lose, so 85 left means taking 15.
        Break(engine, all - left);
        Assert.Equal(state, engine.GetModuleState());
    }

    /// <summary>
    /// Holds the throttle open throughout and checks that the tank stays put while the track is
    /// broken and moves off once it is mended.
    /// </summary>
    [Fact]
    public void A_tank_with_a_broken_track_stands_until_its_crew_has_mended_it()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        IVehicleTrackModule drive = (IVehicleTrackModule)tank.vehicleComponents.vehicleController!;
        InternalModuleComponent track = Find(tank, EInternalModuleType.WheelOrTrack);
        Break(track, track.MaxHitPoint);
        // The coefficient is applied to a base of 1, so 0 means no drive and 1 means no loss.
        Assert.Equal(0, drive.TrackDamagedBuffedCoff.GetBuffValue(1));
        // Set once and kept, so the later drive needs no new input and its absence can only come
        // from the track.
        tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
        _field.Game.Run(5);
        Assert.InRange(tank.GetPosition().Length(), 0, 1);

        _field.Game.RunUntil(() => !track.IsModuleDestroyed(), atMostSeconds: 16);
        // The crew's repair brings back half of the points, rounded down by integer division, and
        // that is enough for full drive.
        Assert.Equal(track.MaxHitPoint / 2, track.CurrentHitPoint);
        Assert.Equal(1, drive.TrackDamagedBuffedCoff.GetBuffValue(1));
        _field.Game.Run(5);
        Assert.True(tank.GetPosition().Length() > 5, "it does not drive again");
    }

    /// <summary>
    /// A coefficient of 0 stands for a gun that cannot be loaded; a substitute brings it to 0.75,
    /// not back to 1.
    /// </summary>
    [Fact]
    public void Without_a_loader_the_gun_is_silent_until_another_man_takes_his_place()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        InternalModule loader = tank.referenceManager!.InternalModules.First(man => man.IsReloaderRole);
        Break(loader.Component!, 100);
        Assert.Equal(0, gun.GetDeltaTimeBuffedCoff());

        tank.ModuleManager!.AddSubstituteCrewBuff(loader, ECrewSubstituteType.Substitute);
        // Changing places takes time. After 16 seconds the substitute must be linked to the
        // loader's module, or the next line yields null.
        _field.Game.Run(16);
        InternalModule substitute = loader.Component!.SubstituteInternalModule!;
        Assert.Equal(0.75f, gun.GetDeltaTimeBuffedCoff());

        // A hit on the dead man's post hits his substitute; without him, the gun is silent again.
        Break(loader.Component, 100);
        Assert.True(substitute.Component!.IsModuleDestroyed());
        Assert.Null(loader.Component.SubstituteInternalModule);
        Assert.Equal(0, gun.GetDeltaTimeBuffedCoff());
    }

    [Fact]
    public void Who_is_healed_while_another_climbs_over_to_his_post_keeps_it()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        InternalModule loader = tank.referenceManager!.InternalModules.First(man => man.IsReloaderRole);
        Break(loader.Component!, 100);
        tank.ModuleManager!.AddSubstituteCrewBuff(loader, ECrewSubstituteType.Substitute);
        // Stops in the middle of the change, which the test above gives 16 seconds to finish. The
        // loader is healed before the substitute arrives, and the rest of the time must then pass
        // without anyone taking over.
        _field.Game.Run(5);
        loader.Repair(EModuleRepairType.Point);
        _field.Game.Run(16);
        Assert.DoesNotContain(tank.referenceManager.InternalModules, static man => man.Component!.IsSubstituting);
    }

    /// <summary>
    /// Starts a track repair and turns the tank on its roof, then kills it and checks that neither
    /// the repair nor the righting goes on.
    /// </summary>
    [Fact]
    public void Nobody_works_in_a_wreck()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        InternalModuleComponent track = Find(tank, EInternalModuleType.WheelOrTrack);
        Break(track, track.MaxHitPoint);
        _field.Game.Run(1);
        tank.GetRigidbody()!.Position += Vector3.UnitY * 4;
        tank.GetRigidbody()!.Rotation = Turn.Euler(0, 0, 180);
        _field.Game.Run(9);
        BuffContainer buffs = tank.VehicleBuffContainer!;
        // The repair would now end within the 3 seconds that follow the death, so a track that
        // stays broken shows that the work was stopped and not just slow.
        buffs.GetBuff<VehicleModuleAutoRepairBuff>()!.Duration = 1;

        tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        _field.Game.Run(3);
        Assert.True(track.IsModuleDestroyed());
        // The tank's own up direction, turned into the world, points downwards as long as it lies
        // on its roof.
        Assert.True(Vector3.Transform(Vector3.UnitY, tank.GetRotation()).Y < 0, "it has jumped back onto its tracks");
        Assert.Null(buffs.GetBuff<TimedModuleBuff>());
    }

    [Fact]
    public void A_burning_tank_of_fuel_harms_what_lies_beside_it_until_somebody_puts_it_out()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        IVehicleEngineModule drive = (IVehicleEngineModule)tank.vehicleComponents.vehicleController!;
        InternalModuleComponent fuel = Find(tank, EInternalModuleType.OilTank);
        // Taken before any damage, as the upper bound for the last check.
        int before = Health(tank);
        Break(fuel, 100);
        Assert.Equal(0.5f, drive.EnginePowerBuffedCoff.GetBuffValue(1));
        // Read after the blow to the fuel tank, so that a further loss is the work of the fire and
        // not of the blow.
        int broken = Health(tank);
        _field.Game.Run(2);
        Assert.True(Health(tank) < broken, $"{before} points, {broken} when the fire began, {Health(tank)} after it");

        tank.VehicleBuffContainer!.IterateBuffs<VehicleOilFireBuff>(fire => tank.VehicleBuffContainer.RemoveBuff(fire, interrupted: true));
        // Read again once the fire is out. From here the sum may rise through repairs up to the
        // first value, but must not fall.
        broken = Health(tank);
        _field.Game.Run(5);
        Assert.InRange(Health(tank), broken, before);
    }

    [Fact]
    public void A_repair_kit_mends_at_once_and_is_not_wasted_on_what_is_whole()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        VehicleModuleManager modules = tank.ModuleManager!;
        InternalModuleComponent engine = Find(tank, EInternalModuleType.Engine);
        // The engine is whole, so this request must start nothing and leave the three kits as they
        // are.
        modules.AddManualRepairModuleBuff((InternalModule)engine.Mono!);
        Assert.Equal(3, modules.RepairKitCount.Get());

        // Leaves a single point: the engine is not destroyed, yet its power coefficient is already
        // 0.
        Break(engine, engine.MaxHitPoint - 1);
        modules.AddManualRepairModuleBuff((InternalModule)engine.Mono!);
        // The kit is taken as soon as the repair is ordered, while the engine may need up to 21
        // seconds to be whole.
        Assert.Equal(2, modules.RepairKitCount.Get());
        Assert.Equal(0, ((IVehicleEngineModule)tank.vehicleComponents.vehicleController!).EnginePowerBuffedCoff.GetBuffValue(1));
        _field.Game.RunUntil(() => engine.CurrentHitPoint == engine.MaxHitPoint, atMostSeconds: 21);
        Assert.Equal(1, ((IVehicleEngineModule)tank.vehicleComponents.vehicleController!).EnginePowerBuffedCoff.GetBuffValue(1));
        // The spent kit comes back with time, within 61 seconds at most.
        _field.Game.RunUntil(() => modules.RepairKitCount.Get() == 3, atMostSeconds: 61);
    }

    [Fact]
    public void A_full_rack_blows_the_tank_up_and_an_empty_one_does_nothing()
    {
        VehicleInitSystem full = _field.Spawn("t34_85"), empty = _field.Spawn("t34_85", new Vector3(20, 0, 0));
        foreach (VehicleInitSystem tank in (VehicleInitSystem[])[full, empty])
        {
            // The second tank is emptied before its rack is hit. Clearing the list is not enough;
            // the refresh passes the new count on to the racks.
            if (tank == empty)
            {
                TankFire gun = tank.vehicleComponents.mainTankFire!;
                Array.Clear(gun.bulletCountList);
                tank.ModuleManager!.TryGetAmmoManager(out VehicleModuleAmmoManager? racks);
                racks!.RefreshTankFiresAmmo();
            }

            InternalModule rack = tank.referenceManager!.InternalModules.First(module => module._isAmmoShell);
            rack.Component!.DoDamage(null, 1000);
            // The same damage to the same kind of module decides the fate of the full tank and
            // leaves the empty one without a cause of loss.
            Assert.Equal(tank == full ? ModuleKnockdownType.ammo_shell : ModuleKnockdownType.none, tank.ModuleManager!.GetKnockdownType());
        }
    }

    [Fact]
    public void A_tank_is_lost_with_its_crew_or_with_too_many_of_its_parts()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        InternalModule[] crew = [.. tank.referenceManager!.InternalModules.Where(module => module.IsCrew)];
        for (int killed = 0; killed < crew.Length; killed++)
        {
            // Checked before each kill, so it judges the men still alive. With a crew of five, 5
            // down to 2 give none, and the last one alone gives crew_number.
            Assert.Equal(crew.Length - killed >= 2 ? ModuleKnockdownType.none : ModuleKnockdownType.crew_number, tank.ModuleManager!.GetKnockdownType());
            crew[killed].Component!.DoDamage(null, 1000);
        }

        // Engine and traversing gear together do not finish this tank; with the breech as well, it
        // counts as lost.
        VehicleInitSystem other = _field.Spawn("panther_g", new Vector3(20, 0, 0));
        Find(other, EInternalModuleType.Engine).DoDamage(null, 1000);
        Find(other, EInternalModuleType.Traversing).DoDamage(null, 1000);
        Assert.Equal(ModuleKnockdownType.none, other.ModuleManager!.GetKnockdownType());
        Find(other, EInternalModuleType.Breech).DoDamage(null, 1000);
        Assert.Equal(ModuleKnockdownType.main_part, other.ModuleManager.GetKnockdownType());
    }

    /// <summary>
    /// Damages every module so that many effects appear, and then looks up their names in the
    /// language table.
    /// </summary>
    [Fact]
    public void Modules_and_what_damage_does_have_names()
    {
        VehicleInitSystem tank = _field.Spawn("t34_85");
        // Takes one point more than half: of 100 points 51 go and 49 stay.
        foreach (InternalModule module in tank.referenceManager!.InternalModules)
            Break(module.Component!, module.Component!.MaxHitPoint / 2 + 1);

        var names = new List<string>();
        tank.VehicleBuffContainer!.IterateBuffs<IBuffCaster>(buff => names.Add(buff.GetBuffDisplayName()));
        // Guards the checks below, which would pass on an empty list of names.
        Assert.True(names.Count > 8, $"only {names.Count} effects");
        // A module name can consist of several parts joined by semicolons, and each part needs its
        // own entry.
        names.AddRange(tank.referenceManager.InternalModules.SelectMany(static module => module.GetModuleName().Split(';')));
        Assert.Empty(names.Except(LocalizationManager.LanguageKey.Values).Distinct());
        // Enum names are looked up as keys, unlike the display names above, which must be among
        // the values. The first fire block, the one with the lowest value, is left out.
        Assert.Empty(Enum.GetNames<EFireBlockedType>().Skip(1).Concat(Enum.GetNames<EInternalModuleType>()).Except(LocalizationManager.LanguageKey.Keys));
    }

    /// <summary>
    /// Returns the first module of the type in list order, so where a tank has several, tests work
    /// on just that one. It throws if there is none.
    /// </summary>
    private static InternalModuleComponent Find(VehicleInitSystem tank, EInternalModuleType type) =>
        tank.referenceManager!.InternalModules.First(module => module.moduleType == type).Component!;

    /// <summary>
    /// Takes points away without naming anyone as the cause; the number is the loss, not what
    /// remains.
    /// </summary>
    private static void Break(InternalModuleComponent module, int points) => module.DoDamage(null, points);

    /// <summary>
    /// Adds up the current points of all modules, crew included, so harm to any of them lowers the
    /// sum.
    /// </summary>
    private static int Health(VehicleInitSystem tank) => tank.referenceManager!.InternalModules.Sum(module => module.Component!.CurrentHitPoint);
}
