namespace Vantrel.Core;

// From a hit to its damage. In hit-point mode, one ray sums up the armour; in
// module mode, the shell is traced inside the unit. Both modes may be on.
public abstract partial class BulletData
{
    /// <summary>Minimum radius in metres around a hit or explosion in which the hit boxes of units are enabled.</summary>
    private const float MinWakeRange = 15;

    /// <summary>Effect at a penetrated plate, and the smallest calibre that shows it.</summary>
    private const string PiercedEffect = "ArmorPierced";
    private const int MinPierceEffectCaliberMm = 20;

    /// <summary>A soldier loses at least this fraction of the wound that his modules would take.</summary>
    private const float MinWoundFraction = 0.3f;

    private const int MaxArmourHits = 32;
    private const float ArmourRayLength = 10;

    /// <summary>Handles a hit on armour. The result of module damage is evaluated in the next frame.</summary>
    public void AsyncProcessDirectHitContext(DirectHitContext hit)
    {
        try
        {
            ProcessDirectHit(hit);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, $"AsyncProcessDirectHitContext exception: {e}");
        }
    }

    /// <summary>Handles an explosion, a flame or ramming.</summary>
    public void AsyncProcessSplashHitContext(HitContext hit)
    {
        try
        {
            ProcessSplashHit(hit);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Battle, $"AsyncProcessSplashHitContext exception: {e}");
        }
    }

    /// <summary>Digs the shell's crater, if craters are allowed. Returns the width of the shell's craters in metres.</summary>
    public float OnHitGround(TerrainManager terrainManager, Vector3 hitPoint)
    {
        float size = caliber < SmallCaliberMm ? 0 : GetCraterSize();
        if (size > 0)
            terrainManager.DestroyTerrain(hitPoint, size);
        return size;
    }

    /// <summary>Returns the shell's damage to buildings.</summary>
    public int OnHitBuilding(Building building)
    {
        int harm = GetDamageToBuildings();
        if (harm > 0)
            building.ApplyAmmoHit(harm);
        return harm;
    }

    public virtual void OnRicochet(DirectHitContext hit) { }

    /// <summary>Called at the end of the flight, with or without a hit.</summary>
    public virtual void OnExploded(BulletComponent bullet) { }

    protected virtual float GetCraterSize() => 0;

    protected virtual int GetDamageToBuildings() => 0;

    protected virtual void ImplApplyDirectHitHpDamage(DirectHitContext hit, DamageVerdicts verdicts) => DoHpKernelDamage(hit, verdicts);
    protected virtual void ImplApplySplashHitHpDamage(HitContext hit, DamageVerdicts verdicts) { }
    protected virtual void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules) { }
    protected virtual void ImplApplySplashHitModuleDamage(HitContext hit, ModuleDamageMap modules) { }

    /// <summary>
    /// Compares one random penetration with the sum of all armour up
    /// to the inside of the unit. Ricochets were ruled out before.
    /// </summary>
    protected void DoHpKernelDamage(DirectHitContext hit, DamageVerdicts verdicts)
    {
        ShotSolverProfile profile = ShotSolverProfile.Create(this);
        (int min, int max) = GetPenetrationRange(hit.FireOwner, hit.Distance);
        int power = Rand.Game.Range(min, max);
        BaseInitSystem? vehicle = hit.hitBaseArmor.GetOwner();
        if (vehicle is null)
            return;

        var tally = new HpArmorTally();
        Span<RayHit> hits = stackalloc RayHit[MaxArmourHits];
        int count = Physics.RaycastAll(hit.HitPoint - hit.BulletDir * 0.1f, hit.BulletDir, hits, ArmourRayLength,
            new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true });
        foreach (RayHit met in hits[..count])
        {
            if (BaseArmorMono.GetFromCollider(met.ColliderId) is not { } piece || !piece.CanHit(hit.FireOwner) || piece.GetOwner() != vehicle)
                continue;
            if (tally.ShouldStop(piece))
                break;

            int armor = piece.GetArmorFromPosition(this, met.Point);
            tally.Add(piece, armor, PenetrationMath.CalculateEffectiveArmor(profile, hit.BulletDir, met.Normal, armor));

            // If module mode is on too, its own calculation decides about the holes.
            if (power >= tally.TotalEffectiveArmor && !GameDataManager.IsModuleMode)
                piece.HandlePenetratedArea(this, met.Point);
        }

        bool isPenetrated = tally.CanActAsPenetrated &&
            (power >= tally.TotalEffectiveArmor || PenetrationMath.IsOvermatch(caliber, tally.TotalRealArmor));
        int harm = isPenetrated ? GetBoxMullerSamplingDamage(hit.FireOwner, hit.Distance) : 0;

        // The machine guns of vehicles are rated by their damage to vehicles, which is too low for soldiers.
        if (isPenetrated && vehicle is FPS.ArmyInitSystem)
            harm = Math.Max(harm, IntMath.Truncate(MinWoundFraction * GetWoundHP(hit.FireOwner)));
        verdicts[vehicle] = new DamageVerdict(isPenetrated, harm, tally.TotalEffectiveArmor);
    }

    private void ProcessDirectHit(DirectHitContext hit)
    {
        HitOutcome outcome = BulletManager.Instance.BeginHit(hit);
        if (GameDataManager.IsHpRequired)
        {
            ShotLog.Begin(hit, "ApplyHpDamage", "ApplyHpDamageHit");
            VehicleDetectionComponent.Toggle(hit.hitBaseArmor.GetOwner(), enable: true, VehicleDetectionComponent.ShotTicks);
            ImplApplyDirectHitHpDamage(hit, outcome.Verdicts);
            ApplyVerdicts(hit, outcome, outcome.Verdicts);
        }

        if (GameDataManager.IsModuleMode)
        {
            ShotLog.Begin(hit, "ApplyModuleModeDamage", "ApplyModuleModeDamageHit");
            ToggleOnHitBoxInDistance(hit);
            ImplApplyDirectHitModuleDamage(hit, outcome.Modules);
        }

        // A hit can use up a reactive element even without penetration.
        hit.hitBaseArmor.TryTriggerArea(this, hit.HitPoint, hit.FireOwner);
    }

    private void ProcessSplashHit(HitContext hit)
    {
        ToggleOnHitBoxInDistance(hit);
        HitOutcome outcome = BulletManager.Instance.BeginHit(hit);
        if (GameDataManager.IsHpRequired)
        {
            ShotLog.Begin(hit, "ApplySplashHitHpDamage", "ApplySplashHitHpDamageHit");
            ImplApplySplashHitHpDamage(hit, outcome.Verdicts);
            ApplyVerdicts(hit, outcome, outcome.Verdicts);
        }

        if (!GameDataManager.IsModuleMode)
            return;

        ShotLog.Begin(hit, "ApplySplashHitModuleDamage", "ApplySplashHitModuleDamageHit");
        ImplApplySplashHitModuleDamage(hit, outcome.Modules);
    }

    /// <summary>
    /// Reports the result to units and shooter, and marks the hit. In an online battle every client draws its
    /// own random numbers, so one player's client decides the damage, and tells all others the result.
    /// </summary>
    private void ApplyVerdicts(HitContext hit, HitOutcome outcome, DamageVerdicts verdicts)
    {
        foreach ((BaseInitSystem vehicle, DamageVerdict verdict) in verdicts)
        {
            if (hit.FireOwner is not { baseInitSystem: { } shooter } weapon)
                return;
            if (!vehicle.Exists())
                continue;

            var direct = hit as DirectHitContext;
            bool isStruck = direct?.hitBaseArmor.GetOwner() == vehicle;
            if (verdict.IsPenetrated && GodModeUtil.IsGodMode(vehicle))
            {
                TellLocalShooter(shooter, vehicle, "InGodMode");
                weapon.OnHitGodMode.Invoke();
            }
            else if (vehicle.OwnerTeam == shooter.OwnerTeam)
            {
                // Splash that is too weak to do damage is not reported.
                if (verdict.IsPenetrated || isStruck)
                    TellLocalShooter(shooter, vehicle, "HitFriend");
            }
            else if (!verdict.IsPenetrated)
            {
                if (GameDataManager.IsLogicHostPlayer && BattleCountingRules.CountsAsHit(weapon, vehicle))
                    TellNotPierced(hit, weapon, vehicle, verdict.TotalArmor);
            }
            else if (vehicle.basePawn?.ApplyHitBoxDamage(weapon, hit.BulletUid, verdict.Damage) == true)
            {
                outcome.Hurt.Add(vehicle);
            }

            if (!isStruck || vehicle is not VehicleInitSystem tank)
                continue;

            tank.vehicleComponents.damageStickManager?.ApplyHit(direct!, verdict.IsPenetrated);
            if (verdict.IsPenetrated && caliber >= MinPierceEffectCaliberMm)
                PoolManager.CreateObject(PiercedEffect, hit.HitPoint, Turn.Angles(Turn.Look(direct!.HitNormal)));
        }
    }

    /// <summary>Called a frame after the hit, when the damage to all modules is known: applies the result to the units.</summary>
    internal void FinishModuleDamage(HitOutcome outcome)
    {
        foreach ((BaseInitSystem vehicle, ModuleDamageContext context) in outcome.Modules.Vehicles)
        {
            if (GameDataManager.IsLogicHostPlayer)
                TellModuleDamage(vehicle, context, isFelt: outcome.Hurt.Contains(vehicle));

            // A unit that already has a verdict from hit-point mode gets no second one.
            if (!outcome.Verdicts.ContainsKey(vehicle))
                outcome.LateVerdicts.Add(vehicle, new DamageVerdict(context.IsPenetrated, GameDataManager.IsPureModule ? context.RealTotalDamage : 0, context.TotalArmor));
        }

        ApplyVerdicts(outcome.Modules.Hit!, outcome, outcome.LateVerdicts);
    }

    private void TellNotPierced(HitContext hit, IBaseFireSystem weapon, BaseInitSystem vehicle, int armor)
    {
        vehicle.GetIdentity()?.ApplyShotInfo(weapon, LocalizationManager.Get("NotPierced"));
        vehicle.basePawn?.OnNotBreakDown(weapon, hit.BulletUid, GetDamage(weapon, 0), hit.HitPoint);
        weapon.NotPierced(armor);
    }

    /// <param name="vehicle">The unit that was hit.</param>
    /// <param name="context">The damage to its modules.</param>
    /// <param name="isFelt">Whether the hit has cost the unit hit points. The unit was told of the hit then.</param>
    private static void TellModuleDamage(BaseInitSystem vehicle, ModuleDamageContext context, bool isFelt)
    {
        InternalModuleDamageInfo info = context.DamageInfo;
        IBaseFireSystem? weapon = info.fireOwner;

        // Shells also pass through friends and wrecks, which do not count as hits. A unit that this hit has just turned into a wreck does.
        if (!vehicle.Exists() || !isFelt && !BattleCountingRules.CountsAsHit(weapon, vehicle))
            return;

        if (GameDataManager.IsPureModule && (context.RealTotalDamage > 0 || context.IsPenetrated))
            weapon?.AddDamage(context.RealTotalDamage, "", Vector3.Zero);
        if (context.RealTotalDamage > 0)
        {
            if (!isFelt)
                vehicle.basePawn?.OnDamaged.Invoke(new OnDamagedCallback(weapon, info.bulletUid, context.RealTotalDamage, info.hitPoint));
            vehicle.HandleInternalModuleDamageInfo(info);
        }

        weapon?.OnDamagedInternalModule.Invoke(info);
    }

    private void ToggleOnHitBoxInDistance(HitContext hit)
    {
        float range = MathF.Max(GetExplosiveFragRange(), MinWakeRange);
        foreach (VehicleDetectionComponent box in VehicleDetectionComponent.Components)
        {
            if (box.vehicle != hit.FireOwner?.baseInitSystem && Vector3.DistanceSquared(box.GetPosition(), hit.HitPoint) < range * range)
                box.ToggleHitBox(enable: true, VehicleDetectionComponent.ShotTicks);
        }
    }

    private static void TellLocalShooter(BaseInitSystem shooter, BaseInitSystem vehicle, string text)
    {
        if (shooter.IsLocalPlayer())
            vehicle.GetIdentity()?.ApplyInfo(LocalizationManager.Get(text));
    }
}
