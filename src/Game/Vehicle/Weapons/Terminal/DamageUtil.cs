namespace Vantrel.Core;

/// <summary>Damage without a shell that strikes: by a burst near by, and by ramming.</summary>
public static class DamageUtil
{
    /// <summary>In kilometres an hour. Slower hulls only push.</summary>
    public const float MinRamSpeedKmh = 5;

    /// <summary>A blast is felt by the nearest parts of each vehicle only.</summary>
    private const int MaxPiecesPerVehicle = 16;
    /// <summary>Each millimetre that the blast does not pierce takes off so many points.</summary>
    private const float PointsPerMillimetre = 1.3f;
    private const int MaxFuseBoxes = 16;
    private const int MaxFuseHits = 128;
    /// <summary>A fuse that passes armour this near bursts on it, so far before the surface. In metres.</summary>
    private const float GrazingDistance = 0.15f, OffSurface = 0.1f;

    private static readonly ExplosionBullet RamBullet = new() { caliber = 50, penetration = 200, ExplosionRange = 2 };
    private static readonly Collider[] Boxes = new Collider[MaxFuseBoxes];
    private static readonly RayHit[] FuseHits = new RayHit[MaxFuseHits];
    private static readonly Dictionary<BaseInitSystem, (int Armor, int Pieces)> Tallies = [];
    private static Collider[] _near = new Collider[256];
    private static float[] _distances = new float[256];

    /// <summary>Forgets what the last searches found. One plate would keep its vehicle in memory, and that its battle and map.</summary>
    public static void ClearSearchBuffers()
    {
        Array.Clear(Boxes);
        Array.Clear(_near);
        Tallies.Clear();
    }

    /// <summary>Whether a proximity fuse goes off between two places. Friends never set it off.</summary>
    public static bool TryDetectVTExplosion(float vtRange, BulletComponent bullet, Vector3 lastPos, Vector3 curPos,
        out BaseArmorMono? beHitBox, out Vector3 explosionPoint, out Vector3 explosionNormal)
    {
        (beHitBox, explosionPoint, explosionNormal) = (null, Vector3.Zero, Vector3.Zero);
        if (bullet.FireOwner?.baseInitSystem is not { } shooter)
            return false;

        int boxes = Physics.OverlapCapsule(lastPos, curPos, vtRange, Boxes, 1 << SceneLayers.HitBoxAABBLayer);
        if (VehicleHitBoxAABBUtil.ToggleOnColliders(Boxes.AsSpan(0, boxes), shooter) == 0)
            return false;

        // Only fronts count: what the shell leaves behind does not set it off.
        Vector3 direction = curPos == lastPos ? bullet.Forward : Vector3.Normalize(curPos - lastPos);
        int count = Physics.SphereCastAll(lastPos, vtRange, direction, FuseHits, Vector3.Distance(lastPos, curPos), new QueryParameters { LayerMask = 1 << SceneLayers.HitBoxLayer });
        foreach (RayHit hit in FuseHits.AsSpan(0, count))
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece || piece.GetOwner() is not { } vehicle || vehicle.OwnerTeam == shooter.OwnerTeam)
                continue;

            Vector3 abreast = lastPos + direction * Vector3.Dot(hit.Point - lastPos, direction);
            explosionPoint = Vector3.Distance(abreast, hit.Point) <= GrazingDistance ? hit.Point + hit.Normal * OffSurface : abreast;
            (beHitBox, explosionNormal) = (piece, hit.Normal);
            return true;
        }

        return false;
    }

    /// <summary>Half the damage of the shell at most, less with every metre and with the armour of the nearest parts.</summary>
    public static void DoSplashDamage(HitContext hit, DamageVerdicts verdicts)
    {
        BulletData shell = hit.BulletData;
        float range = shell.GetExplosiveFragRange();
        foreach (Collider collider in FindArmour(hit.HitPoint, range))
        {
            if (BaseArmorMono.GetFromCollider(collider) is not { } piece || piece.GetOwner() is not { } vehicle || !piece.CanHit(hit.FireOwner) ||
                verdicts.TryGetValue(vehicle, out DamageVerdict verdict) && verdict.IsPenetrated)
                continue;

            (int armor, int pieces) = Tallies.GetValueOrDefault(vehicle);
            if (pieces == MaxPiecesPerVehicle)
                continue;

            armor += piece.GetArmorFromPosition(shell, hit.HitPoint);
            Tallies[vehicle] = (armor, pieces + 1);
            if (!piece.CanActAsPenetrated())
                continue;

            int most = shell.GetBoxMullerSamplingDamage(hit.FireOwner, hit.Distance);
            Bounds box = collider.Bounds;
            float left = Math.Clamp(1 - Vector3.Distance(hit.HitPoint, Vector3.Clamp(hit.HitPoint, box.Min, box.Max)) / range, 0, 1);
            float stopped = Math.Clamp((armor - shell.GetPenetration(hit.FireOwner, hit.Distance)) * PointsPerMillimetre, 0, most);
            float exposure = vehicle is FPS.ArmyInitSystem ? 2 : 0.5f;
            int damage = IntMath.Truncate(Math.Clamp(most * exposure * left - stopped, 0, most));

            // A nudge that does no harm is no shot that the armour has stopped.
            if (damage > 0 || shell != RamBullet)
                verdicts[vehicle] = new DamageVerdict(damage > 0, damage, armor);
        }

        Tallies.Clear();
    }

    /// <summary>A vehicle runs into another one: as if a small charge had gone off between them.</summary>
    public static void DoRamDamage(Collision collision, VehicleInitSystem self, VehicleInitSystem target)
    {
        if (self.vehicleComponents is not { mainTankFire: { } gun, rigidbody: { } own } || target.GetRigidbody() is not { } other)
            return;

        float speed = collision.RelativeVelocity.Length();
        float damage = own.Mass / (own.Mass + other.Mass) * (2 * speed) * (2 * speed) * own.Mass / 200000 * BulletData.Rules.ramDamageCoff;
        if (damage < 1)
            return;

        RamBullet.damage = (short)Math.Clamp(IntMath.Truncate(damage), 0, short.MaxValue);
        RamBullet.AsyncProcessSplashHitContext(new HitContext
        {
            BulletUid = 0,
            ShellVelocity = speed,
            Distance = 0,
            BulletDir = VectorMath.NormalizeOrZero(collision.RelativeVelocity),
            HitPoint = collision.Contacts[0].Point,
            BulletData = RamBullet,
            FireOwner = gun
        });
    }

    /// <summary>All plates and modules within reach, the nearest first.</summary>
    private static Span<Collider> FindArmour(Vector3 point, float range)
    {
        int count;
        while ((count = Physics.OverlapSphere(point, range, _near, RayUtil.ArmourMask)) == _near.Length)
            (_near, _distances) = (new Collider[2 * count], new float[2 * count]);

        for (int i = 0; i < count; i++)
            _distances[i] = Vector3.DistanceSquared(_near[i].Bounds.Center, point);
        _distances.AsSpan(0, count).Sort(_near.AsSpan(0, count));
        return _near.AsSpan(0, count);
    }
}
