/*
 * Spawns vehicles assembled by DesignBuilder and checks that they drive, aim, fire and take hits
 * like ready-made ones. Most tests follow one path: build a design, register it, spawn it by the
 * returned id, let the game run for some seconds, then compare positions, speeds or parts. Where a
 * ready-made vehicle serves as the measure, it stands beside the design under the same conditions.
 * AssertFires, Drive, ChancesAgainst and PlatesOf hold the steps and measurements that tests
 * share. The damage mode is static, so tests that depend on it set it before they spawn.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Vehicles built from parts, in a battle.</summary>
public sealed class DesignBattleTests : IDisposable
{
    /// <summary>
    /// Distance along X between vehicles in the same test, so that they can drive ahead side by
    /// side without touching.
    /// </summary>
    private const float Spacing = 20;

    private readonly TestField _field = new();

    /// <summary>
    /// Takes the vehicle names from the turret parts: "t34_85-turret" gives "t34_85". Each read
    /// builds a new array, so a caller may shuffle its own.
    /// </summary>
    private static string[] Tanks => [.. DIYDataManager.Instance.datas.OfType<DIYTurretData>().Select(static part => part.Name[..^"-turret".Length])];

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData("t34_85")]
    [InlineData("panther_g")]
    [InlineData("leopard2a4")]
    [InlineData("su100")]
    [InlineData("hummel")]
    [InlineData("vt1")]
    public void Made_of_its_own_parts_a_tank_is_what_it_was(string guid)
    {
        VehicleInitSystem tank = _field.Spawn(guid), design = _field.Spawn(DesignBuilder.Tank(guid).Register(), new Vector3(Spacing, 0, 0));
        _field.Game.Run(2);

        // Both tanks have settled on their tracks, so a ray along an edge may hit either of two plates.
        Assert.InRange(PlatesOf(tank).Zip(PlatesOf(design)).Count(static line => line.First != line.Second), 0, 8);
        Assert.Equal(tank.CurPlayerStateParam.Health, design.CurPlayerStateParam.Health, 2f);
        // Compares eight averages pair by pair and allows each to differ by less than 0.02. This
        // comes before Drive, while both vehicles still stand as they spawned.
        Assert.Equal(ChancesAgainst(tank), ChancesAgainst(design), static (a, b) => Math.Abs(a - b) < 0.02);

        Drive(tank, design);
        // After 25 seconds both should be near top speed, where the design may be at most 5
        // percent slower or faster.
        _field.Game.Run(25);
        float speed = tank.GetRigidbody()!.Velocity.Length();
        Assert.InRange(design.GetRigidbody()!.Velocity.Length(), speed * 0.95f, speed * 1.05f);
        Assert.Empty(_field.Game.Errors);
    }

    [Theory, InlineData(0.5f), InlineData(2)]
    public void A_stretched_hull_stands_on_its_wheels_and_is_no_slower(float scale)
    {
        DesignBuilder builder = DesignBuilder.Tank("t34_85");
        builder[DIYDataEnum.Hull].scaleSize = new SerializeVector3(new Vector3(scale));
        VehicleInitSystem tank = _field.Spawn(builder.Register());
        _field.Game.Run(5);
        // The origin of the vehicle must be at ground level. If the wheels didn't scale with the
        // hull, it would float or sink by more than 0.1.
        Assert.Equal(0, tank.GetPosition().Y, 0.1f);
        Drive(tank);
        _field.Game.Run(15);
        // Measures against the vehicle's own top speed, so 1 means that it reaches all of it at
        // half or double size.
        Assert.InRange(tank.vehicleComponents.vehicleController!.vehicleOutput!.currentSpeed / tank.CurEngineParam.maxSpeed, 0.95f, 1.05f);
    }

    /// <summary>The hull, the turret and the gun of every tank are each in one of the vehicles.</summary>
    [Fact]
    public void Any_hull_turret_and_gun_drive_aim_and_fire_together()
    {
        // Three separate arrays, since two of them are shuffled on their own. A shuffle only
        // reorders, so each hull, turret and gun is still used exactly once.
        string[] tanks = Tanks, turrets = Tanks, guns = Tanks;
        // Guards against a short or empty list, with which the checks below would pass without
        // testing much.
        Assert.True(tanks.Length >= 28);
        var dice = new Random(4);
        dice.Shuffle(turrets);
        dice.Shuffle(guns);
        // Vehicle i starts at X = 20 * i, so 28 of them span 540. They start at Z -800 to have
        // room ahead.
        VehicleInitSystem[] mixed = [.. tanks.Select((hull, i) => _field.Spawn(DesignBuilder.Tank(hull, turrets[i], guns[i]).Register(), new Vector3(i * Spacing, 0, -800)))];
        _field.Game.Run(1);
        Drive(mixed);
        _field.Game.Run(4);
        // From -800, each must have come at least 3 and at most 100 forward after driving for four
        // seconds.
        Assert.All(mixed, static vehicle => Assert.InRange(vehicle.GetPosition().Z, -797, -700));
        // The gun may come from another vehicle than the turret, but it must still be aimed by the
        // main turret.
        Assert.All(mixed, static vehicle => Assert.Same(vehicle.vehicleComponents.mainTurretController, vehicle.vehicleComponents.mainTankFire!.GetTurretController()));
        AssertFires(mixed);
    }

    [Theory]
    [InlineData("bastion", "t34_85", "leopard2a4", 0)]
    [InlineData("kestrel", "su100", "panther_g", 2)]
    public void A_walker_s_hull_walks_under_any_turret(string hull, string turret, string gun, int jets)
    {
        VehicleInitSystem walker = _field.Spawn(DesignBuilder.Tank(hull, turret, gun).Register()), original = _field.Spawn(hull, new Vector3(Spacing, 0, 0));
        _field.Game.Run(1);
        // The jets belong to the hull, so their number must not depend on the turret or the gun.
        Assert.Equal(jets, walker.referenceManager!.mechFireBursts.Count);
        Transform muzzle = walker.vehicleComponents.mainTankFire!.GetFFPoint()!;
        // Taken before the walk, as the height to which the muzzle is compared afterwards.
        float height = muzzle.Position.Y;
        Drive(walker, original);
        _field.Game.Run(6);
        // Both start at Z 0, so their positions are the distances walked, and these may differ by
        // 5 percent.
        Assert.InRange(walker.GetPosition().Z, original.GetPosition().Z * 0.95f, original.GetPosition().Z * 1.05f);
        // A walker that falls over or sinks would move its muzzle by more than half a unit.
        Assert.InRange(muzzle.Position.Y, height - 0.5f, height + 0.5f);
        AssertFires(walker);
    }

    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void A_bare_hull_drives_all_the_same(EDamageMode rules)
    {
        // Set before the spawn, so that the vehicle is built under these rules.
        GameDataManager.DamageMode = rules;
        var design = new DesignBuilder();
        DIYUserDefined.Rule hull = design.Add("t34_85-hull", null, isMain: true);
        // Switches off the hull's hit boxes, internal modules and visibility, which leaves only
        // what driving needs.
        DesignBuilder.Set<DIYUserCustomizeHullProperty>(hull, static values => (values.isHitBoxEnabled.isEnabled, values.isInternalModuleEnabled.isEnabled, values.hullVisiblity.isEnabled) = (false, false, false));
        VehicleInitSystem vehicle = _field.Spawn(design.Register(), isPlayer: true);
        _field.Game.Run(1);
        _field.Game.Hold(Key.W);
        _field.Game.Run(4);
        Assert.InRange(vehicle.GetPosition().Z, 10, 100);
        Assert.Empty(vehicle.GetHitBoxes());
        // Renderers may remain on the two hit box layers only; one on any other layer would mean
        // that the hidden hull is still drawn.
        Assert.DoesNotContain(vehicle.referenceManager!.mainBody!.Object.Collect<MeshRenderer>(),
            static renderer => renderer.Object.Layer is not (SceneLayers.HitBoxLayer or SceneLayers.InternalHitBoxLayer));
        // The design has no gun part, yet the vehicle has a main gun object, and firing it must
        // not log errors.
        vehicle.vehicleComponents.mainTankFire!.DispatchFire(createBullet: true);
        _field.Game.Run(1);
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void Each_turret_and_gun_fails_with_the_modules_in_it()
    {
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        DesignBuilder design = DesignBuilder.Tank("t34_85");
        // The second turret sits three units above the hull's origin in another slot, so the tank
        // has two complete sets of turret and gun.
        DIYUserDefined.Rule second = design.Add("panther_g-turret", design[DIYDataEnum.Hull], slot: 1, new Vector3(0, 3, 0));
        design.Add("panther_g-gun", second);
        VehicleInitSystem tank = _field.Spawn(design.Register());
        _field.Game.Run(1);
        VehicleComponents parts = tank.vehicleComponents;
        // The first breech must control the first gun and the second breech the second. A module
        // tied to both guns, or to the wrong one, fails here.
        Assert.Equal([parts.tankfireList[0], parts.tankfireList[1]], SystemsOf(EInternalModuleType.Breech));
        Assert.Equal([parts.turretControllerList[0], parts.turretControllerList[1]], SystemsOf(EInternalModuleType.Traversing));
        Assert.Empty(_field.Game.Errors);

        // Lists what each module of a type controls, in the order of the vehicle's modules.
        // Assert.Single fails if a module controls none or several.
        IEnumerable<IVehicleModule> SystemsOf(EInternalModuleType type) =>
            tank.referenceManager!.InternalModules.Where(module => module.moduleType == type).Select(static module => Assert.Single(module.Component!.ControlledVehicleModule));
    }

    /// <summary>The hull's racks count as far from the gun only if there are nearer ones.</summary>
    [Fact]
    public void No_rack_slows_a_gun_whose_turret_has_none()
    {
        // The plain tiger_e is the measure: on the t34_85 hull, the gun must load just as fast.
        VehicleInitSystem mixed = _field.Spawn(DesignBuilder.Tank("t34_85", "tiger_e").Register()), tiger = _field.Spawn("tiger_e", new Vector3(Spacing, 0, 0));
        _field.Game.Run(1);
        Assert.Equal(tiger.vehicleComponents.mainTankFire!.GetReloadTime(), mixed.vehicleComponents.mainTankFire!.GetReloadTime(), 0.01f);
    }

    [Fact]
    public void Every_part_can_be_put_onto_a_vehicle()
    {
        DIYBaseData[] others = [.. DIYDataManager.Instance.datas.Where(static part => part.GetDataType() is DIYDataEnum.Item or DIYDataEnum.Gun)];
        DesignBuilder design = DesignBuilder.Tank("leopard1");
        DIYUserDefined.Rule hull = design[DIYDataEnum.Hull];
        // Slots repeat from 0 to 3 while the height grows by 0.3 for each part, so no two share a
        // place: part 10 goes to slot 2 at height 5.
        foreach ((int number, DIYBaseData part) in others.Index())
            design.Add(part.Name, hull, slot: number % 4, new Vector3(0, 2 + number * 0.3f, 0));
        VehicleInitSystem vehicle = _field.Spawn(design.Register());
        _field.Game.Run(3);
        Assert.Empty(_field.Game.Errors);
        Assert.True(vehicle.IsAlive);
        // The tank's own gun plus one for each gun part that was added.
        Assert.Equal(1 + others.OfType<DIYGunData>().Count(), vehicle.vehicleComponents.tankfireList.Count);
    }

    [Fact]
    public void Deformable_parts_of_equal_armour_are_drawn_as_one()
    {
        DesignBuilder design = DesignBuilder.Tank("leopard1");
        // Four boxes stand in a row, one unit apart. All get an armour value of 20, but it is
        // enabled only on the last, so the first three share the default and can be merged.
        for (int i = 0; i < 4; i++)
        {
            DIYUserDefined.Rule box = design.Add("mesh-box", design[DIYDataEnum.Hull], offset: new Vector3(i, 0.3f, 0));
            DesignBuilder.Set<DIYUserCustomizeProceduralMeshProperty>(box, values =>
            {
                (values.armor.isEnabled, values.properties[0].isEnabled) = (i == 3, true);
                values.properties[0].SetValue(0.1f * i);
                values.armor.SetValue(20);
            });
        }

        string guid = design.Register();
        // A second copy of the same design must come out the same, so building the first must not
        // have altered shared data.
        for (int copy = 0; copy < 2; copy++)
        {
            VehicleInitSystem vehicle = _field.Spawn(guid, new Vector3(copy * Spacing, 0, 0));
            MeshRenderer[] drawn = [.. vehicle.referenceManager!.renderers.Where(static renderer => renderer.Mesh?.Name is "Combined-Mesh" or "box")];
            // One mesh for the three boxes of equal armour, and one for the box that differs.
            Assert.Equal(2, drawn.Length);
            Assert.Equal([3, 1.4f], drawn.Select(static renderer => renderer.Mesh!.Bounds.Size.X), static (a, b) => MathF.Abs(a - b) < 0.01f);
            // Only the drawing is merged: the three boxes with the default armour of 10 keep a hit
            // box each.
            Assert.Equal(3, vehicle.GetHitBoxes().Count(static plate => plate.Armor == 10 && plate.Name == "HitBox"));
        }
    }

    [Fact]
    public void A_trailer_follows_is_dropped_and_taken_up_again()
    {
        DesignBuilder design = DesignBuilder.Tank("t34_85");
        DIYUserDefined.Rule trailerRule = design.Add("item-trailer", design[DIYDataEnum.Hull], offset: new Vector3(0, -1.1f, -4));
        design.Add("item-stowage", trailerRule);
        VehicleInitSystem tank = _field.Spawn(design.Register(), isPlayer: true);
        DIYTrailerComponent trailer = Assert.Single(tank.referenceManager!.trailerComponetList);
        _field.Game.Run(2);
        // The distance between the origins while coupled. The same range is checked again after
        // driving and after coupling anew.
        Assert.InRange(Gap(), 2, 6);
        Assert.InRange(trailer.Transform.Up.Y, 0.9f, 1);

        _field.Game.Hold(Key.W);
        _field.Game.Run(4);
        Assert.InRange(tank.GetPosition().Z, 8, 60);
        Assert.InRange(Gap(), 2, 6);
        // Drops the trailer while W is still held, so the tank drives away from it and the gap
        // grows beyond 10.
        Press();
        _field.Game.Run(2);
        Assert.False(trailer.IsAttached);
        Assert.InRange(Gap(), 10, 100);
        Assert.False(trailer.CanReAttach(tank.GetRigidbody()!, out _));

        // The trailer is put back behind the tank.
        _field.Game.LetGo(Key.W);
        // Gives the tank time to stop, as the offset measured next is only good while it stands.
        _field.Game.Run(3);
        Assert.False(trailer.IsAttached);
        // The result doesn't matter here, only the offset that leads the trailer back to its
        // coupling.
        trailer.CanReAttach(tank.GetRigidbody()!, out Vector3 offset);
        // The extra unit along -Z keeps the trailer just behind the tank, which has driven towards
        // +Z, instead of exactly at the coupling.
        trailer.m_trailerRig.Position += offset - Vector3.UnitZ;
        _field.Game.Run(0.1f);
        Assert.True(trailer.CanReAttach(tank.GetRigidbody()!, out _));
        Press();
        _field.Game.Hold(Key.W);
        _field.Game.Run(3);
        Assert.True(trailer.IsAttached);
        Assert.InRange(Gap(), 2, 6);
        // A coupled trailer must go with its tank. It gets a moment to disappear, since
        // destruction may take effect only on a later frame.
        tank.ManualDestroy();
        _field.Game.Run(0.1f);
        Assert.False(trailer.Exists());
        Assert.Empty(_field.Game.Errors);

        // Clicks the real button of the trailer bar, so the path through the user interface is
        // tested too. Single also fails if the bar has no button or more than one.
        void Press() => ((Panel)_field.Game.Screen<TankUICtrl>().GetView()!.trailerBar).Children.OfType<Button>().Single().RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        float Gap() => Vector3.Distance(tank.GetPosition(), trailer.Transform.Position);
    }

    [Theory]
    [InlineData(null)]
    [InlineData("panther_g")]
    [InlineData("m4a3e8")]
    public void A_dropped_trailer_stands_whatever_is_fired_from_it(string? load)
    {
        DesignBuilder design = DesignBuilder.Tank("t34_85");
        DIYUserDefined.Rule trailerRule = design.Add("item-trailer", design[DIYDataEnum.Hull], offset: new Vector3(0, -1.4f, -4));
        // With a load, the turret goes onto the trailer and the gun onto that turret. With null
        // the trailer stays empty, as the plain case.
        if (load is not null)
            design.Add($"{load}-gun", design.Add($"{load}-turret", trailerRule));
        VehicleInitSystem tank = _field.Spawn(design.Register());
        DIYTrailerComponent trailer = Assert.Single(tank.referenceManager!.trailerComponetList);
        _field.Game.Run(2);
        trailer.DeAttach();
        // Looks for the gun that isn't the tank's own. An empty trailer has none, so the loop
        // below only watches it stand.
        TankFire? gun = tank.vehicleComponents.tankfireList.Find(gun => gun != tank.vehicleComponents.mainTankFire);
        // Tries to fire every 0.2 seconds for 20 seconds, so recoil can add up over several shots.
        for (int i = 0; i < 100; i++)
        {
            gun?.DispatchFire(createBullet: true);
            _field.Game.Run(0.2f);
            // An upward part of 0.95 means a tilt of about 18 degrees, checked after each step and
            // not only at the end.
            Assert.InRange(trailer.Transform.Up.Y, 0.95f, 1);
        }

        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// Every vehicle has to fire at least once within 60 seconds. Listeners strike those that have
    /// fired off the set, so the loop ends early when the set is empty, and the names of the rest
    /// appear in the failure.
    /// </summary>
    private void AssertFires(params VehicleInitSystem[] vehicles)
    {
        HashSet<VehicleInitSystem> silent = [.. vehicles];
        foreach (VehicleInitSystem vehicle in vehicles)
            vehicle.vehicleComponents.mainTankFire!.OnFired.AddListener((_, _) => silent.Remove(vehicle));

        for (int second = 0; second < 60 && silent.Count > 0; second++)
        {
            // Goes through a copy, since firing can remove the vehicle from the set during the
            // loop.
            foreach (VehicleInitSystem vehicle in silent.ToArray())
                vehicle.vehicleComponents.mainTankFire!.DispatchFire(createBullet: true);
            _field.Game.Run(1);
        }

        Assert.Empty(silent.Select(static vehicle => vehicle.VehicleName));
        Assert.Empty(_field.Game.Errors);
    }

    /// <summary>
    /// Sets full throttle once. Nothing in these tests takes it back, so the vehicles keep driving
    /// straight ahead.
    /// </summary>
    private static void Drive(params VehicleInitSystem[] vehicles)
    {
        foreach (VehicleInitSystem vehicle in vehicles)
            vehicle.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
    }

    /// <summary>Mean chance of penetration from each of four directions, for a weak and a strong shell.</summary>
    private static double[] ChancesAgainst(VehicleInitSystem vehicle)
    {
        Camera camera = Scene.Create("eye").Add<Camera>();
        using var sampler = new ProtectionMapSampler();
        var chances = new List<double>();
        foreach (string shooter in (string[])["t34_85", "leopard2a4"])
        {
            BulletData shell = ((DIYGunData)DesignBuilder.Part($"{shooter}-gun")).TFParameter.bulletData[0];
            foreach (Vector3 side in (Vector3[])[new(6, 5, 6), new(-6, 5, 6), new(6, 5, -6), new(-6, 5, -6)])
            {
                // The camera stands at the offset from the vehicle and looks at a point 1.5 above
                // its origin: from (6, 5, 6) the direction is (-6, -3.5, -6).
                camera.Transform.SetPose(vehicle.GetPosition() + side, Turn.Look(Vector3.UnitY * 1.5f - side));
                Assert.True(sampler.Begin(camera, vehicle.vehicleComponents.HitBoxes, shell, distance: 500));
                while (sampler.State == ProtectionMapSampler.EState.Sampling)
                    sampler.Tick();
                // Map values are bytes, so dividing by 255 gives a chance from 0 to 1, averaged
                // over the whole map.
                chances.Add(sampler.MapTexture!.Levels[0].Average(static chance => chance / 255.0));
            }
        }

        // At least one view must show a real chance, or two empty maps would count as equal.
        Assert.InRange(chances.Max(), 0.1, 1);
        return [.. chances];
    }

    /// <summary>The plates and modules that each of many rays through the vehicle hits.</summary>
    private static string[] PlatesOf(VehicleInitSystem vehicle)
    {
        // The fixed seed gives every vehicle the same 300 rays, so the results can be compared
        // line by line.
        var random = new Random(5);
        string[] met = new string[300];
        Span<RayHit> hits = stackalloc RayHit[64];
        // Rays are drawn in the model's own space, so it doesn't matter where the vehicle stands
        // or how it is turned.
        Transform model = vehicle.InstanceMesh!.Transform;
        for (int i = 0; i < met.Length; i++)
        {
            // A point in a box 3 wide, from 0.4 to 2.6 high and 6 long, roughly where the
            // vehicle's body is.
            Vector3 through = new(random.NextSingle() * 3 - 1.5f, 0.4f + random.NextSingle() * 2.2f, random.NextSingle() * 6 - 3);
            // The vertical part is cut to 60 percent, which favours flat directions like those of
            // real shots.
            Vector3 direction = Vector3.Normalize(new Vector3(random.NextSingle() - 0.5f, (random.NextSingle() - 0.5f) * 0.6f, random.NextSingle() - 0.5f));
            // Starts 9 units before the point and reaches 18 far, so the point is in the middle
            // and both sides of the vehicle are crossed.
            int count = Physics.RaycastAll(model.ToWorld(through - direction * 9), model.DirectionToWorld(direction), hits, 18, 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.InternalHitBoxLayer);
            met[i] = string.Join(", ", hits[..count].ToArray().Select(static hit =>
            {
                BaseArmorMono piece = BaseArmorMono.GetFromCollider(hit.Collider)!;
                // One decimal hides tiny differences in distance, and the leading zero lets text
                // order follow distance: 9.04 becomes "09.0" and sorts before "10.2". Plates add
                // their armour and modules their hit points, so a changed value shows up as well.
                return $"{hit.Distance:00.0} {piece.Object.Name} {(piece is HitBox plate ? plate.Armor : ((InternalModule)piece).HitPoint)}";
            }).Order(StringComparer.Ordinal));
        }

        return met;
    }
}
