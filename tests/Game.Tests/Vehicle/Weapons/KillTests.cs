/*
 * Shoots at a target tank on a firing range and checks what a hit does to its turret, ammunition
 * racks, crew and hit points, and which events of the gun report it. A typical test takes a shell
 * from the range, fires it along -X at a point of the target, and then reads the returned shot,
 * the pawn's hit points or what its listeners noted. Other tests skip the shell and damage modules
 * or hit boxes directly. The damage mode is static state shared beyond one test, so a test that
 * needs another mode sets it first and Dispose puts ModuleBased back.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Weapons;

/// <summary>Damage and kills, and the players who get the credit.</summary>
public sealed class KillTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so tanks, guns and listeners
    /// start fresh in every case.
    /// </summary>
    private readonly FiringRange _range = new("t34_85", "is3");

    public void Dispose()
    {
        // The mode outlives the range, so it is reset before the range is closed; an error raised
        // while closing cannot leave a changed mode to later tests.
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        _range.EndWithoutErrors(_range.Field.Game);
    }

    /// <summary>
    /// Follows the height of the turret node over time: up by more than 5, down again to near its
    /// seat, and then at rest without sinking through the ground.
    /// </summary>
    [Fact]
    public void A_shot_into_a_full_rack_throws_the_turret_off()
    {
        HeadlessGame game = _range.Field.Game;
        VehicleInitSystem target = _range.Target;
        // The target is lowered by the height of the range, and the game runs briefly before the
        // seat height is read, so the later comparisons start from the lowered tank.
        target.GetRigidbody()!.Position -= Vector3.UnitY * FiringRange.Height;
        game.Run(0.1f);
        Transform turret = target.referenceManager!.TurretSceneNode!.Transform;
        float seat = turret.Position.Y;
        InternalModule rack = target.referenceManager.InternalModules.First(static module => module._isAmmoShell);
        _range.Fire(_range.Shell<PenetrateBullet>(), rack.GetCenterPosition(), -Vector3.UnitX);
        Assert.True(target.IsDestroyed);

        // The two waits have to come in this order. The turret starts below seat + 1, so the
        // second condition alone would hold before anything had flown.
        game.RunUntil(() => turret.Position.Y > seat + 5, atMostSeconds: 2);
        game.RunUntil(() => turret.Position.Y < seat + 1, atMostSeconds: 5);
        game.Run(0.4f);
        // The lower bound of -0.5 catches a turret that falls through the ground after it has come
        // down.
        Assert.InRange(turret.Position.Y, -0.5f, seat + 1);
    }

    /// <summary>
    /// Lowers the shell count one by one and measures the rack meshes after each step, for both
    /// layouts of mesh data: vertices shared by the rack, and vertices held by each group.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_rack_sinks_with_every_shell_and_a_shot_through_an_empty_one_meets_nothing(bool isOfOlderPackage)
    {
        VehicleInitSystem target = _range.Target;
        TankFire gun = target.vehicleComponents.mainTankFire!;
        InternalModule[] racks = [.. target.referenceManager!.InternalModules.Where(static module => module._isAmmoShell)];
        Assert.True(target.ModuleManager!.TryGetAmmoManager(out VehicleModuleAmmoManager? stowage));
        // The filter ignores the rack and returns the flag, so the loop handles all racks or none.
        foreach (InternalModule rack in racks.Where(_ => isOfOlderPackage))
        {
            // Gives each group its own vertices, one per triangle corner, and numbers them in
            // sequence. Corners [4, 7, 9] become the vertices v4, v7, v9 with the triangles [0, 1,
            // 2], so the shape stays the same.
            rack.separateMeshCache =
            [
                .. rack.separateMeshCache.Select(group => new SeparateMeshCache
                {
                    verts = [.. group.triangles.Select(corner => rack.ammoSharedVerts[corner])],
                    triangles = [.. Enumerable.Range(0, group.triangles.Length)]
                })
            ];
            // Emptied last, because the groups above are copied out of these shared vertices.
            rack.ammoSharedVerts = [];
        }

        var heights = new List<float>();
        // Runs from the full load down to zero inclusive, so the last height belongs to empty
        // racks.
        for (int shells = gun.bulletCountList.Sum(); shells >= 0; shells--)
        {
            // The whole load goes into the first slot, so the total is what varies. The refresh
            // below must follow, as it brings the racks into line with the list.
            Array.Clear(gun.bulletCountList);
            gun.bulletCountList[0] = shells;
            stowage.RefreshTankFiresAmmo();
            heights.Add(racks.Sum(static rack => HeightOf(rack.Object.Get<MeshRenderer>()!.Mesh)));
        }

        // Heights may stay equal from one step to the next, but must not rise while shells are
        // taken away.
        Assert.Equal(heights.OrderDescending(), heights);
        // Racks that were only full or empty, and drained one after another, would give at most
        // one height more than there are racks: three racks give four sums. More distinct heights
        // prove partly filled racks.
        Assert.True(heights.Distinct().Count() > racks.Length + 1, "racks are only ever full or empty");
        Assert.Equal(0, heights[^1]);

        // The racks are empty after the loop. The shot is aimed at the centre of one and pierces
        // the tank, yet no rack may lose a point.
        Assert.True(_range.Fire(_range.Shell<PenetrateBullet>(), racks[0].GetCenterPosition(), -Vector3.UnitX).IsPierced);
        Assert.All(racks, static rack => Assert.Equal(rack.Component!.MaxHitPoint, rack.Component.CurrentHitPoint));

        // Only vertices that a face uses count, since the mesh keeps those of the layers that are gone.
        static float HeightOf(Mesh? mesh) => mesh is null ? 0 : Bounds.Of([.. mesh.Indices.Select(corner => mesh.Positions[corner])]).Size.Y;
    }

    /// <summary>
    /// Fires the same shot twice, before and after the target stops being a live enemy, and
    /// compares how often the gun reports damage to modules.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_shell_that_goes_through_a_wreck_or_a_friend_is_no_hit(bool isWreck)
    {
        BulletData shell = _range.Shell<PenetrateBullet>();
        Vector3 middle = _range.Target.GetBotPoint()!.Position;
        int shown = 0;
        _range.Gun.OnDamagedInternalModule.AddListener(_ => shown++);
        // This first shot proves that the aim is good and the event works, so the silence after
        // the second shot is due to the change in between.
        Assert.True(_range.Fire(shell, middle, -Vector3.UnitX).IsPierced);
        Assert.Equal(1, shown);

        if (isWreck)
            _range.Target.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        else
            _range.Target.OwnerTeam = _range.Shooter.OwnerTeam;
        FiringRange.Shot second = _range.Fire(shell, middle, -Vector3.UnitX);
        // The second shell still meets something, hence a Hit that is not null, but it does not
        // count as piercing and the counter stays at 1.
        Assert.True(second is { Hit: not null, IsPierced: false });
        Assert.Equal(1, shown);
    }

    /// <summary>
    /// Shoots the target down in the modes that use hit points and checks the cost of each shot on
    /// the way.
    /// </summary>
    [Theory]
    [InlineData(EDamageMode.HybridHealthModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void Where_hit_points_count_every_piercing_shot_costs_some_until_none_are_left(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        BaseInitSystem? killed = null;
        _range.Gun.OnDestroyed.AddListener(victim => killed = victim);
        bool isInsideShown = false;
        _range.Gun.OnDamagedInternalModule.AddListener(_ => isInsideShown = true);
        IPawn pawn = _range.Target.basePawn!;
        BulletData shell = _range.Shell<PenetrateBullet>();
        // The limit of 30 ends the loop if shots do no harm; killed is then still null and the
        // check after the loop fails.
        for (int shot = 0; shot < 30 && !_range.Target.IsDestroyed; shot++)
        {
            // Cleared before each shot, so after the loop the flag tells about the last shot
            // alone.
            isInsideShown = false;
            int before = pawn.hp.Get();
            FiringRange.Shot hit = _range.Fire(shell, _range.Target.GetBotPoint()!.Position, -Vector3.UnitX);
            // The loss is capped by what was left: a hit of 240 on 100 remaining points costs 100.
            // A shot that does not pierce must cost 0.
            Assert.Equal(hit.IsPierced ? Math.Min(hit.Damage, before) : 0, before - pawn.hp.Get());
        }

        Assert.Same(_range.Target, killed);

        // Where modules count, the effect of the last shot on them is shown, too.
        Assert.Equal(mode == EDamageMode.HybridHealthModuleBased, isInsideShown);
    }

    /// <summary>
    /// Sets filler and fuse by hand and reads from the reported shell path how far along it the
    /// explosive point lies.
    /// </summary>
    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HybridHealthModuleBased)]
    public void A_filled_shell_bursts_behind_the_plate_that_has_armed_its_fuse(EDamageMode mode)
    {
        GameDataManager.DamageMode = mode;
        PenetrateBullet shell = _range.Shell<PenetrateBullet>();
        (shell.moduleData.explosiveMassEqualTNT, shell.moduleData.fuseSensitivity, shell.moduleData.fuseDelay) = (80, 10, 1);
        // Stays null until the event arrives, so a shot that is never reported fails at
        // burst!.Value instead of passing with a default.
        float? burst = null;
        _range.Gun.OnDamagedInternalModule.AddListener(shot => burst = shot.kernelPoints.Find(static point => point.Type == EShellPointType.Explosive).Distance);
        Assert.True(_range.Fire(shell, _range.Target.GetBotPoint()!.Position, -Vector3.UnitX).IsPierced);
        // The expected distance equals the fuseDelay of 1 set above, with a tolerance of 0.01.
        Assert.Equal(1, burst!.Value, 0.01f);
    }

    /// <summary>
    /// Deals the same hit to a tank, an aircraft and an army unit, before and after each gets the
    /// rank of Ace, and compares the losses.
    /// </summary>
    [Fact]
    public void Veterans_of_every_kind_lose_less_by_a_hit()
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        Vector3 height = new(0, 1000, 0);
        BaseInitSystem[] units =
        [
            _range.Target,
            CreateVehicleUtility.CreateFlightBot(TestField.Info("bf109g"), height, Quaternion.Identity, TeamManager.Team.blue, new TrainFlightBotLogic(), isSpawnOnAirPort: false),
            CreateVehicleUtility.CreateArmyBot(TestField.Info("vogel"), Vector3.UnitX * 50, Quaternion.Identity, TeamManager.Team.blue, isAttack: false)
        ];
        // The two bots are not ready when the call that creates them returns, so the test waits
        // until every unit has loaded before it touches their pawns.
        _range.Field.Game.RunUntil(() => units.All(static unit => unit.IsLoaded), atMostSeconds: 10);
        foreach (BaseInitSystem unit in units)
        {
            int fresh = LossOf(unit);
            var rank = new RtsVeterancyBuff();
            rank.SetRank(ERtsVeterancyRank.Ace);
            unit.VehicleBuffContainer!.AddBuff(rank);
            // The veteran must still lose something, but less than before: if the fresh unit loses
            // 40, the range is 1 to 39.
            Assert.InRange(LossOf(unit), 1, fresh - 1);
        }

        // This really damages the unit, so a second call starts from fewer points; it returns the
        // difference and not the points left. It also fails if the hit is refused.
        int LossOf(BaseInitSystem unit)
        {
            int before = unit.basePawn!.hp.Get();
            Assert.True(unit.basePawn.ApplyHitBoxDamage(_range.Gun, 1, 50));
            return before - unit.basePawn.hp.Get();
        }
    }

    /// <summary>
    /// The same hit is accepted from a red aircraft and refused from a blue one, which the return
    /// value of ApplyHitBoxDamage tells.
    /// </summary>
    [Theory]
    [InlineData(TeamManager.Team.red, true)]
    [InlineData(TeamManager.Team.blue, false)]
    public void An_aircraft_costs_tanks_of_its_own_side_nothing(TeamManager.Team team, bool isHurt)
    {
        GameDataManager.DamageMode = EDamageMode.HealthBased;
        FlightInitSystem aircraft = CreateVehicleUtility.CreateFlightBot(
            TestField.Info("bf109g"), new Vector3(0, 1000, 0), Quaternion.Identity, team, new TrainFlightBotLogic(), isSpawnOnAirPort: false);
        _range.Field.Game.RunUntil(() => aircraft.IsLoaded, atMostSeconds: 10);
        Assert.Equal(isHurt, _range.Target.basePawn!.ApplyHitBoxDamage(aircraft.flightComponents.fireSystems[0], 1, 10));
    }

    /// <summary>
    /// Leaves a fire and a shell behind from a shooter who is gone, lets a newcomer take over his
    /// gun, and checks that none of the gun's events reach the new owner. The newcomer joins either
    /// team, so the result cannot hang on his side.
    /// </summary>
    [Theory]
    [InlineData(TeamManager.Team.red)]
    [InlineData(TeamManager.Team.blue)]
    public void Who_takes_the_place_of_a_dead_shooter_has_no_part_in_his_kills(TeamManager.Team team)
    {
        TestField field = _range.Field;
        TankFire gun = _range.Gun;
        (InternalModule fuel, InternalModule neighbour) = Fuel(_range.Target);

        // The shooter leaves while his fire burns and his shell is in flight.
        fuel.Component!.DoDamage(gun, 1000);
        BulletComponent bullet = _range.Launch(_range.Shell<PenetrateBullet>(), _range.Target.GetBotPoint()!.Position, -Vector3.UnitX, 3000);
        // Kept from the launch and passed to IsFlying, so the later questions are about this shot
        // and not about the component as such.
        long shot = bullet.BulletUid;
        _range.Shooter.ManualDestroy();
        field.Game.Run(0.1f);
        VehicleInitSystem newcomer = field.Spawn("is3", Vector3.Zero, team);
        // The test rests on this reuse: with another gun object, the listeners below would stay
        // silent for the wrong reason.
        Assert.Same(gun, newcomer.vehicleComponents.mainTankFire);
        // The shell must still be under way, or its hit would have come before the listeners were
        // added.
        Assert.True(bullet.IsFlying(shot));

        // One counter serves all five events, because not one of them may be raised.
        int told = 0;
        gun.OnDestroyed.AddListener(_ => told++);
        gun.OnDamaged.AddListener((_, _) => told++);
        gun.OnNotPierced.AddListener((_, _) => told++);
        gun.OnDamagedInternalModule.AddListener(_ => told++);
        gun.OnBulletApplyDamage.AddListener(_ => told++);
        // The largest distance the shell has got past the target. It flies towards -X, so the
        // value is negative before the tank and positive behind it: with the tank at 0, a shell at
        // 300 gives -300 and one at -5 gives 5.
        float beyond = float.NegativeInfinity;
        field.Game.RunUntil(() =>
        {
            beyond = MathF.Max(beyond, _range.Target.GetPosition().X - bullet.SmoothedPosition.X);
            return !bullet.IsFlying(shot);
        }, atMostSeconds: 10);

        // The shell ends at the tank. Its rendered position lags behind by up to two moves.
        Assert.InRange(beyond, -300, 5);

        // The fire may destroy the tank, and the wreck may be gone before the time is up.
        field.Game.RunUntil(() => neighbour.Component!.CurrentHitPoint < neighbour.Component.MaxHitPoint, atMostSeconds: 12);
        // More time for the fire to do harm, so that late damage would be counted as well.
        field.Game.Run(12);
        Assert.Equal(0, told);
    }

    /// <summary>
    /// Breaks the engine and empties the first ammunition slot, then expects one complete supply of
    /// each kind to restore the former stock and full engine points.
    /// </summary>
    [Fact]
    public void Supplies_fill_racks_and_mend_everything()
    {
        VehicleInitSystem tank = _range.Field.Spawn("t34_85", new Vector3(30, 0, 0), isPlayer: true);
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        // Read before the slot is emptied, as this is the amount the supply must restore.
        int stock = gun.bulletCountList.Sum();
        InternalModuleComponent engine = tank.referenceManager!.InternalModules.First(static module => module.moduleType == EInternalModuleType.Engine).Component!;
        engine.DoDamage(null, 1000);
        gun.bulletCountList[0] = 0;
        ISupplyable pawn = (ISupplyable)tank.basePawn!;
        pawn.SupplyAmmunition(SupplyState.Complete, 1);
        pawn.SupplyHP(SupplyState.Complete, 1);
        Assert.Equal((stock, engine.MaxHitPoint), (gun.bulletCountList.Sum(), engine.CurrentHitPoint));
    }

    /// <summary>
    /// Kills the crew first and then hands over a damage report made by hand, which must reach the
    /// replay event marked as the knock-down of the local player.
    /// </summary>
    [Fact]
    public void The_player_is_shown_the_shot_that_was_the_end()
    {
        VehicleInitSystem tank = _range.Field.Spawn("t34_85", new Vector3(30, 0, 0), isPlayer: true);
        var shown = new List<(InternalModuleDamageInfo?, bool)>();
        EventDispatcherDelegate<InternalDamageReplayEvent> see = replay => shown.Add((replay.DamageInfo, replay.IsLocalPlayerKnockDown));
        VtrEventManager.AddListener(see);
        tank.VehicleBuffContainer!.RemoveAllBuffs();
        foreach (InternalModule man in tank.referenceManager!.InternalModules.Where(static module => module.IsCrew))
            man.Component!.DoDamage(_range.Gun, 1000);
        var shot = new InternalModuleDamageInfo { fireOwner = _range.Gun, hitOwner = tank };
        tank.HandleInternalModuleDamageInfo(shot);
        // Removed before the assertions, so that a failed one cannot leave the listener in the
        // static event manager.
        VtrEventManager.RemoveListener(see);

        Assert.True(tank.IsDestroyed);
        // Demands exactly one event that carries this shot; a second replay would fail as well.
        Assert.Equal([(shot, true)], shown);
    }

    [Fact]
    public void Nothing_is_left_of_tanks_that_have_gone()
    {
        VehicleInitSystem[] tanks = [_range.Target, _range.Shooter];
        // Colliders and their ids are collected while the tanks exist, since they are the keys for
        // the lookups after the tanks have gone.
        Collider[] solid = [.. tanks.SelectMany(static tank => tank.vehicleComponents.HitBoxes.Select(static plate => plate.Object.Get<Collider>()!))];
        int[] ids = [.. solid.Select(static collider => collider.Id)];
        // Shows that the ids are registered at first; otherwise the null checks at the end would
        // prove nothing.
        Assert.All(ids, static id => Assert.NotNull(BaseArmorMono.GetFromCollider(id)));
        BulletData shell = _range.Shell<PenetrateBullet>();
        for (int shot = 0; shot < 5; shot++)
            _range.Fire(shell, _range.Target.GetBotPoint()!.Position, -Vector3.UnitX);
        foreach (VehicleInitSystem tank in tanks)
            tank.ManualDestroy();
        _range.Field.Game.Run(1);

        Assert.All(ids, static id => Assert.Null(BaseArmorMono.GetFromCollider(id)));
        Assert.Empty(VehicleDetectionComponent.Components);
        Assert.Empty(BulletManager.Instance.GetBulletComponents());
    }

    /// <summary>
    /// Finds the first fuel tank and the module whose centre is nearest to it. The fuel tank itself
    /// is left out, as its distance of 0 would always win.
    /// </summary>
    private static (InternalModule Fuel, InternalModule Neighbour) Fuel(VehicleInitSystem tank)
    {
        InternalModule fuel = tank.referenceManager!.InternalModules.First(static module => module.moduleType == EInternalModuleType.OilTank);
        InternalModule neighbour = tank.referenceManager.InternalModules.Where(module => module != fuel)
            .MinBy(module => Vector3.Distance(module.GetCenterPosition(), fuel.GetCenterPosition()))!;
        return (fuel, neighbour);
    }
}
