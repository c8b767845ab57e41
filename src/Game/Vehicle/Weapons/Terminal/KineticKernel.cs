namespace Vantrel.Core;

/// <summary>
/// Traces an armour-piercing shot through armour. It loses speed with every plate, damages the modules in its way, throws splinters
/// behind plates, and may explode on its way if it has a filling.
/// </summary>
internal ref struct KineticKernel(BulletData shell, DirectHitContext hit, ModuleDamageMap modules)
{
    private const int MaxHits = 64;
    private const float MaxRayLength = 35;

    /// <summary>A shot that gets stuck with an armed fuse explodes this far in front of the obstacle, in metres.</summary>
    private const float StuckDistance = 0.25f;

    private readonly ShotSolverProfile _profile = ShotSolverProfile.Create(shell, hit.FireOwner);
    private readonly SecondaryShatter _shatter = shell.GetSecondaryShatter();
    private readonly Vector3 _direction = hit.BulletDir;
    private readonly Vector3 _start = hit.HitPoint - hit.BulletDir * 0.02f;

    private Vector3 _point = hit.HitPoint - hit.BulletDir * 0.02f;
    private float _flown;
    private float _speed = hit.ShellVelocity;

    /// <summary>Damage that modules can still take from the shot and its splinters, in hit points.</summary>
    private float _energy = hit.hitBaseArmor.GetOwner() is FPS.ArmyInitSystem ? shell.GetWoundHP(hit.FireOwner) : shell.GetKineticEnergyDamageHP(shell.velocity, hit.FireOwner);
    private int _residualPenetration;
    private int _splinterBursts;
    private bool _isFuseArmed;
    private (Vector3 Point, float Distance)? _burst;

    public void Run()
    {
        bool isFullPenetration = TracePath();
        Burst(hasPassed: true);
        if (_burst is { } burst)
        {
            foreach (ModuleDamageContext vehicle in modules.Vehicles.Values)
                vehicle.DamageInfo.DoKernelPoint(burst.Distance, EShellPointType.Explosive);
            shell.DoExplosiveModuleDamage(hit, modules, burst.Point, burst.Point, _shatter.PenetrationOf(_residualPenetration));
        }

        foreach (ModuleDamageContext vehicle in modules.Vehicles.Values)
            vehicle.DamageInfo.isFullPenetration = isFullPenetration;
    }

    /// <summary>Traces the shot. Returns whether nothing has stopped it.</summary>
    private bool TracePath()
    {
        Vector3 last = _start;
        Span<RayHit> hits = stackalloc RayHit[MaxHits];

        // Search only up to the next wall: there may be another unit behind it.
        float rayLength = Physics.Raycast(_start, _direction, out RayHit wall, MaxRayLength, SceneLayers.NonWaterEnvironmentMasks) ? wall.Distance : MaxRayLength;
        int count = Physics.RaycastAll(_start, _direction, hits, rayLength,
            new QueryParameters { LayerMask = RayUtil.ArmourMask, HitMultipleFaces = true, HitBackFaces = true });
        foreach (RayHit met in hits[..count])
        {
            if (BaseArmorMono.GetFromCollider(met.ColliderId) is not { } piece || !piece.CanHit(hit.FireOwner) ||
                modules.Of(piece.GetOwner(), met.Point) is not { } vehicle)
                continue;

            _point = met.Point;
            _flown = met.Distance;
            if (_flown > shell.moduleData.fuseDelay)
                Burst(hasPassed: false);
            if (_burst is { } burst)
            {
                vehicle.DamageInfo.AddKernelMovePoint(last, burst.Point, burst.Distance);
                return false;
            }

            RecordSegment(vehicle.DamageInfo, last);
            if (!TryPass(piece, met.Normal, vehicle))
            {
                Burst(hasPassed: false);
                return false;
            }

            last = _point;
        }

        return true;
    }

    private readonly void RecordSegment(InternalModuleDamageInfo info, Vector3 last)
    {
        info.DoKernelPoint(_flown, EShellPointType.Kinetic);

        // Displays show one line for the core, which grows with every piece.
        if (info.shellPoints.Count == 0)
            info.AddShellPoint(_start, _point);
        else
            info.shellPoints[0] = (_start, _point);
        info.AddKernelMovePoint(last, _point, _flown);
    }

    private bool TryPass(BaseArmorMono piece, Vector3 normal, ModuleDamageContext vehicle)
    {
        int armor = piece.GetArmorFromPosition(shell, _point);
        int penetration = EffectivePenetration(piece, armor, normal);
        piece.TryTriggerArea(shell, _point, hit.FireOwner);
        if (penetration < armor)
        {
            if (ShotLog.IsOn)
                ShotLog.Write(hit, ShotLog.Kernel, "KernelDamageHit", piece, armor, penetration);
            return false;
        }

        piece.HandlePenetratedArea(shell, _point);
        if (piece.CanActAsPenetrated())
        {
            // A shot that has penetrated a plate can always do damage, even from a machine gun. This holds for plates only, or machine
            // guns would shoot off barrels.
            if (piece is HitBox && !vehicle.IsPenetrated)
                _energy = MathF.Max(_energy, 1);
            vehicle.IsPenetrated = true;
            vehicle.TotalArmor += armor;
        }

        _speed = BulletUtil.GetDeclinedVelocity(_profile.VelocityDeclineScaling, _speed, penetration, armor);
        _residualPenetration = Math.Max(penetration - armor, 0);
        if (ShotLog.IsOn)
            ShotLog.Write(hit, ShotLog.Kernel, "KernelDamageWithVelocity", piece, armor, penetration, $"{_speed:F1}");
        bool throwsSplinters = piece.CanSpawnFrag();
        if (throwsSplinters && armor > shell.moduleData.fuseSensitivity)
        {
            _isFuseArmed = true;
            if (_flown > shell.moduleData.fuseDelay)
                Burst(hasPassed: true);
        }

        if (hit.DamageableModule(piece) is { } module)
            _energy -= vehicle.Damage(module, IntMath.Truncate(MathF.Min(_energy, module.MaxHitPoint)), _flown);
        if (_energy <= 0)
        {
            if (ShotLog.IsOn)
                ShotLog.Write(hit, ShotLog.Kernel, "KernelDamageZeroKineticEnergy", piece);
            return false;
        }

        if (throwsSplinters && _splinterBursts < _shatter.maxFragCount)
        {
            if (ShotLog.IsOn)
                ShotLog.Write(hit, ShotLog.Kernel, "KernelDamageSpawnFrags", piece, _splinterBursts, $"{_speed / hit.ShellVelocity:F1}");
            _splinterBursts++;
            _energy -= shell.DoShatterDamage(hit, vehicle, new ShatterBurst
            {
                Shatter = _shatter,
                Point = _point + _direction * 0.04f,
                Direction = _direction,
                Distance = _flown,
                Armor = armor,
                ResidualPenetration = _residualPenetration,
                Penetration = _shatter.PenetrationOf(_residualPenetration)
            }, _energy);
        }

        return true;
    }

    private readonly int EffectivePenetration(BaseArmorMono piece, int armor, Vector3 normal)
    {
        float angle = PenetrationMath.GetNormalizedAngle(_profile, armor, _direction, normal);
        int penetration = PenetrationMath.GetDemarrePenetration(_profile, piece.GetMaterialCoff(shell), angle, _speed);
        if (ShotLog.IsOn)
        {
            string formula = !_profile.IsDemarre ? "" : $" caliber: {shell.caliber} mass: {_profile.Mass} tnt: {shell.moduleData.explosiveMassEqualTNT} " +
                $"const: {shell.GetDemarreConst()} penetration vs angle: {_profile.PenetrationVsAngleCoff}";
            BulletManager.OnBulletInConsole(hit.BulletUid, LocalizationManager.Get(ShotLog.Kernel),
                $"Effective Penetration {penetration} to Armor: {armor} Calculated from angle: {angle} velocity: {_speed}{formula}");
        }

        return penetration;
    }

    /// <summary>Detonates the filling, once: where the delay of the armed fuse ends, or in front of what has stopped the shot.</summary>
    private void Burst(bool hasPassed)
    {
        if (_burst is not null || !_isFuseArmed || shell.moduleData.explosiveMassEqualTNT <= 0)
            return;

        float delay = shell.moduleData.fuseDelay;
        float fuseDistance = hasPassed || _flown > delay ? MathF.Min(delay - _flown, delay) : -StuckDistance;
        _burst = (_point + _direction * fuseDistance, hasPassed || _flown > delay ? _flown + fuseDistance : _flown);
    }
}
