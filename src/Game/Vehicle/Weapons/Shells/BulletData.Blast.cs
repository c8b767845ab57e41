/*
 * Turns an explosion into damage to the modules of units. ApplyDamage picks the fragment method by
 * range: short-range shells throw random rays, and others aim one ray at each near module. Both
 * methods end in TraceFragments, which adds up armour along each ray and books the damage in the
 * ModuleDamageMap. DoOverpressureDamage comes after them and looks only at units that the map
 * holds by then. The static lists are scratch space for one explosion, so calls must not overlap
 * or nest.
 */
namespace Vantrel.Core;

// Damage of the filling to modules: fragments in all directions, and overpressure.
public abstract partial class BulletData
{
    /// <summary>Limits the number of fragments, so that bad values in content cannot freeze the game.</summary>
    protected const int MaxFragments = 256;

    /// <summary>
    /// Lower limit for shells that are neither machine-gun rounds nor below SmallCaliberMm, however
    /// weak their filling.
    /// </summary>
    private const int MinFragments = 20;
    private const int FragmentsOfSmallShells = 2;
    /// <summary>
    /// The limit itself is not small: a 20 mm shell gets two fragments, digs no crater and aims
    /// none at soldiers, while a 21 mm shell is treated as a full one.
    /// </summary>
    private const int SmallCaliberMm = 21;
    /// <summary>
    /// Room for hits on one fragment ray. Armour and modules beyond that number are not seen, so a
    /// low value can hide a module behind many plates.
    /// </summary>
    private const int HitsPerFragment = 8;

    /// <summary>Shells whose fragments fly at least this far, in metres, throw one at each module within range, instead of random ones.</summary>
    private const float LargeRange = 5;

    /// <summary>Smaller charges cause no overpressure damage. In kilograms of TNT.</summary>
    private const float MinChargeKg = 0.2f;

    /// <summary>A metre of armour attenuates overpressure like this many metres of air.</summary>
    private const float AirPerArmour = 35;
    private const int HitsPerProbe = 16;

    /// <summary>For displays: the blast radius of a kilogram of TNT, in metres.</summary>
    private const float ShownBlast = 15;

    private static readonly List<(InternalModuleComponent Module, Vector3 Point)> NearModules = [];
    private static readonly List<PressureTarget> PressureTargets = [];

    /// <summary>In metres.</summary>
    public virtual float GetExplosiveFragRange() => 2;
    /// <summary>
    /// Damage of one fragment before losses. It also divides the energy in ThrowFragments, so a
    /// higher value gives fewer but stronger fragments, within the limits on their number.
    /// </summary>
    public virtual float GetExplosiveFragDamage() => 50;

    /// <summary>Range in metres within which modules are destroyed outright.</summary>
    public virtual float GetForceModuleDestroyedRange() => 0;

    /// <summary>Damage factor after a fraction of the fragment's range.</summary>
    protected virtual float GetExplosionFragDistanceRatio(float normalized) => 1;

    /// <summary>Fragments do no damage if their penetration, as a fraction of the armour, is less than the square of this value.</summary>
    protected virtual float GetExplosionFragMinArmorRatioForDamage() => 1;

    /// <param name="hit">The hit that has led to the explosion.</param>
    /// <param name="modules">Collects the damage to each unit.</param>
    /// <param name="explodePoint">Where fragments start.</param>
    /// <param name="realExplodePoint">The point from which the distance of fragments is measured.</param>
    /// <param name="fragPenetration">In millimetres.</param>
    internal void DoExplosiveModuleDamage(HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint, int fragPenetration)
    {
        if (moduleData.explosiveMassEqualTNT <= 0)
            return;

        ThrowFragments(hit, modules, explodePoint, realExplodePoint, fragPenetration);
        // Comes second because it goes through the units in the map, to which the fragments may
        // have contributed.
        DoOverpressureDamage(hit, modules, explodePoint, realExplodePoint);
    }

    /// <summary>Damage by an exploding shell, with the fragment method that suits its range.</summary>
    protected void ApplyDamage(HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint, int fragPenetration)
    {
        // A range of exactly 5 m already counts as large. The default of 2 m leads to random
        // fragments.
        if (GetExplosiveFragRange() < LargeRange)
        {
            DoExplosiveModuleDamage(hit, modules, explodePoint, realExplodePoint, fragPenetration);

            // Random fragments would nearly always miss a soldier.
            if (caliber >= SmallCaliberMm && moduleData.explosiveMassEqualTNT > 0)
                ThrowFragmentsAtModules(hit, modules, explodePoint, realExplodePoint, fragPenetration, atMenOnly: true);
        }
        else if (moduleData.explosiveMassEqualTNT > 0)
        {
            ThrowFragmentsAtModules(hit, modules, explodePoint, realExplodePoint, fragPenetration, atMenOnly: false);
            // Each near module gets its own ray, so a unit with many modules could lose more than
            // the filling can deliver. Ten hits of 50 points with an energy of 300 count as 300.
            // The cap limits the unit's total, not the damage already done to single modules, and
            // overpressure is added after it.
            int force = IntMath.Truncate(GetExplosiveEnergyDamageHP(hit.FireOwner));
            foreach (ModuleDamageContext vehicle in modules.Vehicles.Values)
                vehicle.RealTotalDamage = Math.Clamp(vehicle.RealTotalDamage, 0, force);
            DoOverpressureDamage(hit, modules, explodePoint, realExplodePoint);
        }
    }

    protected void DoOverpressureDamage(HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint)
    {
        // The mass is in grams, the charge in kilograms: 8000 g at a power of 1 make 8 kg.
        float charge = moduleData.explosiveMassEqualTNT / 1000 * overpressurePower;
        if (!canOverpressure || charge < MinChargeKg)
        {
            if (ShotLog.IsOn)
                ShotLog.Write(hit, ShotLog.Pressure, "OverPressureNotReached", $"{charge:F2}");
            return;
        }

        // Blast distances grow with the cube root of the charge. For 8 kg the root is 2, so the
        // displayed radius is 30 m.
        float root = MathF.Cbrt(charge);
        float distance = Vector3.Distance(explodePoint, hit.HitPoint);
        // An earlier call that ended in an exception, which the callers in hit processing only
        // log, would have left its entries here.
        PressureTargets.Clear();
        foreach ((BaseInitSystem vehicle, ModuleDamageContext context) in modules.Vehicles)
        {
            context.DamageInfo.DoKernelPoint(context.DamageInfo.kernelDistance, EShellPointType.OverPressure);
            if (vehicle.ModuleManager is not { } manager)
                continue;

            context.DamageInfo.overpressurePoint = explodePoint;
            context.DamageInfo.overpressureRadius = ShownBlast * root;
            context.DamageInfo.overpressureDistance = distance;
            foreach (InternalModule module in manager.InternalModules)
            {
                // Crew can be harmed by overpressure whatever their flag says; other modules need
                // the flag. Either kind must also be damageable by this hit.
                if (!module.IsCrew && !module.isOverpressureDamageable || hit.DamageableModule(module) is not { } component)
                    continue;

                Vector3 point = component.GetCenterPosition();
                // The offset starts at explodePoint, as the armour probe does, but the distance is
                // measured from realExplodePoint. The two points may differ, so they are not
                // interchangeable.
                PressureTargets.Add(new PressureTarget(context, module, component, point, point - explodePoint, Vector3.Distance(point, realExplodePoint)));
            }
        }

        // Must run between collecting and evaluating, since it rewrites the distances in the list.
        // From here on, Distance is no longer a purely geometric length.
        AddArmourAttenuation(hit);
        (float nearest, float farthest) = (Overpressure.MinScaledDistance * root, Overpressure.MaxScaledDistance * root);
        foreach (PressureTarget target in PressureTargets)
        {
            float pressure = target.Distance > nearest && target.Distance < farthest ? Overpressure.GetPressure(target.Distance, root) : 0;
            int harm = Overpressure.CalculateGameDamage(pressure, target.Module.MaxHitPoint);
            if (ShotLog.IsOn)
                LogPressure(hit, target, nearest, farthest, pressure, harm, charge);
            if (harm == 0)
                continue;

            // The distance passed on is the way from the hit to the explosion and on to the
            // module: 2 m and 3 m give 5 m.
            target.Context.Damage(target.Module, harm, distance + Vector3.Distance(explodePoint, target.Point));
            target.Context.DamageInfo.AddShellPoint(explodePoint, target.Point);
        }

        PressureTargets.Clear();   // a static list would keep the battle in memory
    }

    private static void LogPressure(HitContext hit, in PressureTarget target, float nearest, float farthest, float pressure, int harm, float charge)
    {
        (string name, string from, string to, string distance) = (target.Part.GetDisplayName(), $"{nearest:F1}", $"{farthest:F1}", $"{target.Distance:F1}");
        if (harm > 0)
            ShotLog.Write(hit, ShotLog.Pressure, "OverPressureHitDetails", name, from, to, $"{pressure / 10000:F2}", harm, distance, $"{charge:F2}");
        else
            ShotLog.Write(hit, ShotLog.Pressure, "OverPressureNotReachedDetails", name, from, to, distance, $"{charge:F2}");
    }

    /// <summary>Counts armour in the way as additional distance.</summary>
    private void AddArmourAttenuation(HitContext hit)
    {
        // Without targets there is nothing to probe, and no empty batch is scheduled.
        if (PressureTargets.Count == 0)
            return;

        Span<RayCommand> rays = RayUtil.BeginRayBatch(PressureTargets.Count, HitsPerProbe);
        for (int i = 0; i < rays.Length; i++)
        {
            PressureTarget target = PressureTargets[i];
            // Point minus offset gives back the explosion point. The ray ends at the module's
            // centre, so armour behind the module does not shield it. Back faces count because a
            // blast inside a hull meets the plates from within.
            rays[i] = CreateRay(target.Point - target.Offset, target.Offset, new QueryParameters { LayerMask = RayUtil.ArmourMask, HitBackFaces = true });
        }

        RayUtil.ScheduleRayBatch(rays.Length, HitsPerProbe, minCommandsPerJob: 4);
        // CollectBatchHits is given only an index, so ray i must belong to target i, and the
        // results must be read before another batch begins.
        for (int i = 0; i < PressureTargets.Count; i++)
        {
            float metres = 0;
            foreach (RayHit met in RayUtil.CollectBatchHits(i, HitsPerProbe))
            {
                // Takes the plain thickness, regardless of the angle. A plate of 100 mm adds 0.1 m
                // times 35, that is 3.5 m of air.
                if (BaseArmorMono.GetFromCollider(met.ColliderId) is { } piece && piece.CanHit(hit.FireOwner))
                    metres += piece.GetArmor(this) / 1000f;
            }

            PressureTargets[i] = PressureTargets[i] with { Distance = PressureTargets[i].Distance + AirPerArmour * metres };
        }
    }

    private void ThrowFragments(HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint, int fragPenetration)
    {
        // Shares the energy out among fragments: 3000 points at 50 each make 60 fragments. An
        // energy of 500 would give 10 and is raised to 20, and 20000 would give 400 and is cut to
        // 256.
        int count = GetWarHead() == BulletWarHead.MG || caliber < SmallCaliberMm
            ? FragmentsOfSmallShells
            : Math.Clamp(IntMath.Truncate(GetExplosiveEnergyDamageHP(hit.FireOwner) / GetExplosiveFragDamage()), MinFragments, MaxFragments);

        float range = GetExplosiveFragRange();
        Span<RayCommand> rays = RayUtil.BeginRayBatch(count, HitsPerFragment);
        foreach (ref RayCommand ray in rays)
        {
            ray = CreateRay(explodePoint, Rand.Game.InSphere(), FragmentQuery);
            // CreateRay has set the length of the random vector, which says nothing about how far
            // a fragment flies.
            ray.Distance = range;
        }

        RayUtil.ScheduleRayBatch(count, HitsPerFragment, minCommandsPerJob: 5);
        TraceFragments(count, hit, modules, explodePoint, realExplodePoint, fragPenetration);
    }

    /// <summary>
    /// Aims one ray at each module within range, so that none is missed by chance. Modules within
    /// the deadly range are destroyed directly and get no ray.
    /// </summary>
    private void ThrowFragmentsAtModules(HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint, int fragPenetration, bool atMenOnly)
    {
        float range = GetExplosiveFragRange(), deadly = GetForceModuleDestroyedRange();
        NearModules.Clear();
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            // Coarse filter by the unit's centre, from which its modules may be some way off.
            if (box.vehicle is not { IsAlive: true, ModuleManager: { } manager } vehicle || Vector3.Distance(box.GetPosition(), explodePoint) > 4 * range ||
                atMenOnly && vehicle is not FPS.ArmyInitSystem)
                continue;

            foreach (InternalModule module in manager.InternalModules)
            {
                Vector3 point = module.GetCenterPosition();
                float distance = Vector3.Distance(point, explodePoint);
                // The default deadly range of 0 spares all modules but one exactly at the
                // explosion point. Armour in between is not considered here, unlike for the rays.
                if (distance <= deadly)
                    Destroy(module, hit, modules, explodePoint, distance);
                else if (distance < range && module.Component is { } component)
                    NearModules.Add((component, point));
            }
        }

        if (NearModules.Count > 0)
        {
            Span<RayCommand> rays = RayUtil.BeginRayBatch(NearModules.Count, HitsPerFragment);
            // Ends at the module's centre, so this fragment does not reach anything behind it.
            for (int i = 0; i < rays.Length; i++)
                rays[i] = CreateRay(explodePoint, NearModules[i].Point - explodePoint, FragmentQuery);
            RayUtil.ScheduleRayBatch(rays.Length, HitsPerFragment, minCommandsPerJob: 32);
            TraceFragments(rays.Length, hit, modules, explodePoint, realExplodePoint, fragPenetration);
        }

        NearModules.Clear();   // a static list would keep the battle in memory
    }

    private static void Destroy(InternalModule module, HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, float distance)
    {
        if (hit.DamageableModule(module) is not { } component || modules.Of(module.GetOwner(), hit.HitPoint) is not { } vehicle)
            return;

        // Damage equal to the remaining hit points destroys the module, however healthy it is.
        vehicle.Damage(component, component.CurrentHitPoint, distance);
        vehicle.IsPenetrated = true;
        vehicle.DamageInfo.AddShellPoint(explodePoint, module.GetCenterPosition());
    }

    /// <summary>Traces fragments. Armour weakens them gradually, since each ray stands for many fragments.</summary>
    private void TraceFragments(int count, HitContext hit, ModuleDamageMap modules, Vector3 explodePoint, Vector3 realExplodePoint, int fragPenetration)
    {
        float range = GetExplosiveFragRange(), damage = GetExplosiveFragDamage();
        if (ShotLog.IsOn)
            ShotLog.Write(hit, ShotLog.Fragments, "ExplodeFragPenetration", $"{explodePoint:F1}", fragPenetration);

        for (int ray = 0; ray < count; ray++)
        {
            // Starts at zero for each ray and grows from hit to hit. This relies on hits that come
            // nearest first; otherwise, a module would be shielded by plates behind it.
            int armor = 0;
            foreach (RayHit met in RayUtil.CollectBatchHits(ray, HitsPerFragment))
            {
                // Pieces that the shooter cannot hit, or whose unit has no entry for damage, are
                // passed over and add no armour.
                if (BaseArmorMono.GetFromCollider(met.ColliderId) is not { } piece || !piece.CanHit(hit.FireOwner) ||
                    modules.Of(piece.GetOwner(), hit.HitPoint) is not { } vehicle)
                    continue;

                vehicle.DamageInfo.AddShellPoint(explodePoint, met.Point);
                // Added before the check for a module, so a module's own armour protects it too. A
                // piece that is no module only weakens the fragment for what follows.
                armor += CalculateEffectiveArmor(met.Point - explodePoint, met.Normal, piece.GetArmorFromPosition(this, met.Point));
                if (hit.DamageableModule(piece) is not { } module)
                    continue;

                // Penetration of 20 against armour of 50 gives 0.4. Without armour the result is
                // 1, and the division is not reached.
                float pierced = fragPenetration < armor ? (float)fragPenetration / armor : 1;
                // At the default limit of 1, any shortfall in penetration prevents damage. A limit
                // of 0.5 lets fragments work from a quarter of the armour upwards.
                if (MathF.Sqrt(pierced) < GetExplosionFragMinArmorRatioForDamage())
                    continue;

                // The ray starts at explodePoint, so the distance from realExplodePoint can exceed
                // the range and has to be clamped.
                float fraction = Math.Clamp(Vector3.Distance(realExplodePoint, met.Point) / range, 0, 1);
                float exposure = piece.GetOwner() is FPS.ArmyInitSystem ? 2 : 1;
                // With a distance factor of 1, a share of 0.4 and 50 points, a machine's module
                // takes 20 and a soldier's 40. A result that rounds to zero does not mark the unit
                // as penetrated either.
                int points = IntMath.Round(GetExplosionFragDistanceRatio(fraction) * pierced * damage * exposure);
                if (points < 1)
                    continue;

                int dealt = vehicle.Damage(module, points, Vector3.Distance(hit.HitPoint, met.Point));
                vehicle.IsPenetrated = true;
                if (ShotLog.IsOn)
                    ShotLog.Write(hit, ShotLog.Fragments, "ExplodeFragHit", piece, dealt, fragPenetration, armor, $"{pierced:F1}");
            }
        }
    }

    /// <summary>
    /// One ray may report several faces of the same collider, so that each plate in its way can add
    /// armour.
    /// </summary>
    private static QueryParameters FragmentQuery => new() { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true };

    /// <summary>A ray along a vector and of its length.</summary>
    protected static RayCommand CreateRay(Vector3 origin, Vector3 direction, in QueryParameters query)
    {
        float length = direction.Length();
        // Dividing a vector of almost no length would give an invalid direction. This happens when
        // a module's centre lies at the explosion point, and any unit vector will do then.
        return new RayCommand { Origin = origin, Direction = length > 1e-5f ? direction / length : Vector3.UnitY, Distance = length, Query = query };
    }

    /// <summary>A module that the blast may harm.</summary>
    private readonly record struct PressureTarget(
        ModuleDamageContext Context, InternalModule Part, InternalModuleComponent Module, Vector3 Point, Vector3 Offset, float Distance);
}
