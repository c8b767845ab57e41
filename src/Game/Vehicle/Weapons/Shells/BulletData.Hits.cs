namespace Vantrel.Core;

// From a hit to what the vehicle loses. Where hit points count, one ray adds up the armour; where modules count, the shell goes
// on inside. Both may be so.
public abstract partial class BulletData
{
    /// <summary>Vehicles so near to a burst are looked at, in metres.</summary>
    private const float MinWakeRange = 15;

    /// <summary>What is seen and heard where a shell of at least so many millimetres has gone through.</summary>
    private const string PiercedEffect = "ArmorPierced";
    private const int MinPierceEffectCaliberMm = 20;

    /// <summary>A soldier loses at least so many hit points for each that his parts would lose.</summary>
    private const float MinWoundFraction = 0.3f;

    private const int MaxArmourHits = 32;
    private const float ArmourRayLength = 10;

    /// <summary>The shell has struck armour. What that means for the modules is judged in the next frame.</summary>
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

    /// <summary>The shell has gone off in the open.</summary>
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

    /// <summary>Digs its crater. Returns how wide that is, in metres.</summary>
    public float OnHitGround(TerrainManager terrainManager, Vector3 hitPoint)
    {
        float size = caliber < SmallCaliberMm ? 0 : GetCraterSize();
        if (size > 0)
            terrainManager.DestroyTerrain(hitPoint, size);
        return size;
    }

    /// <summary>Returns what the building has lost.</summary>
    public int OnHitBuilding(Building building)
    {
        int harm = GetDamageToBuildings();
        if (harm > 0)
            building.ApplyAmmoHit(harm);
        return harm;
    }

    /// <summary>The shell has bounced off.</summary>
    public virtual void OnRicochet(DirectHitContext hit) { }

    /// <summary>Its flight is over, wherever that is.</summary>
    public virtual void OnExploded(BulletComponent bullet) { }

    protected virtual float GetCraterSize() => 0;

    protected virtual int GetDamageToBuildings() => 0;

    protected virtual void ImplApplyDirectHitHpDamage(DirectHitContext hit, DamageVerdicts verdicts) => DoHpKernelDamage(hit, verdicts);
    protected virtual void ImplApplySplashHitHpDamage(HitContext hit, DamageVerdicts verdicts) { }
    protected virtual void ImplApplyDirectHitModuleDamage(DirectHitContext hit, ModuleDamageMap modules) { }
    protected virtual void ImplApplySplashHitModuleDamage(HitContext hit, ModuleDamageMap modules) { }

    /// <summary>Sets one throw of the dice against all armour up to the inside of the vehicle. The shell has not glanced off: that was settled before.</summary>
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

            // Where modules count as well, the shell is yet to come through here, and leaves its holes then.
            if (power >= tally.TotalEffectiveArmor && !GameDataManager.IsModuleMode)
                piece.HandlePenetratedArea(this, met.Point);
        }

        bool isPenetrated = tally.CanActAsPenetrated &&
            (power >= tally.TotalEffectiveArmor || PenetrationMath.IsOvermatch(caliber, tally.TotalRealArmor));
        int harm = isPenetrated ? GetBoxMullerSamplingDamage(hit.FireOwner, hit.Distance) : 0;

        // The machine guns of vehicles are rated by what they do to vehicles.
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

        // Whatever strikes a reactive element uses it up, also if it goes no further.
        hit.hitBaseArmor.TryTriggerArea(this, hit.HitPoint);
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
    /// Tells vehicles and shooter what the hit was worth, and leaves its mark. In an online battle every game throws its own dice:
    /// only the mark is shown then, and one player's game tells all others what counts.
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
                // Splinters do friends no harm, so their armour has not stopped any.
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

    /// <summary>A frame after the hit, when every module has taken its share: does the vehicle go on?</summary>
    internal void FinishModuleDamage(HitOutcome outcome)
    {
        foreach ((BaseInitSystem vehicle, ModuleDamageContext context) in outcome.Modules.Vehicles)
        {
            if (GameDataManager.IsLogicHostPlayer)
                TellModuleDamage(vehicle, context, isFelt: outcome.Hurt.Contains(vehicle));

            // Where hit points count as well, they have had the say already: no second word, mark or damage.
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

    /// <param name="vehicle">The one that was hit.</param>
    /// <param name="context">What its modules have lost.</param>
    /// <param name="isFelt">The hit has cost it hit points: whoever sits in it knows.</param>
    private static void TellModuleDamage(BaseInitSystem vehicle, ModuleDamageContext context, bool isFelt)
    {
        InternalModuleDamageInfo info = context.DamageInfo;
        IBaseFireSystem? weapon = info.fireOwner;

        // A shell goes through friends and wrecks as well. Whoever has lost the last hit points by it was neither.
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
