namespace Vantrel.Core;

/// <summary>Damage by explosions and by ramming. Also finds where proximity fuses trigger.</summary>
public static class DamageUtil
{
    /// <summary>In kilometres an hour. Slower hulls only push.</summary>
    public const float MinRamSpeedKmh = 5;

    /// <summary>Splash damage considers only this many pieces of each unit, those with the nearest centres.</summary>
    private const int MaxPiecesPerVehicle = 16;
    /// <summary>Hit points absorbed by each millimetre of armour that the blast does not penetrate.</summary>
    private const float PointsPerMillimetre = 1.3f;
    private const int MaxFuseBoxes = 16;
    private const int MaxFuseHits = 128;
    /// <summary>A shell that passes armour within the first distance explodes at its surface, the second distance away. In metres.</summary>
    private const float GrazingDistance = 0.15f, OffSurface = 0.1f;

    private static readonly ExplosionBullet RamBullet = new() { caliber = 50, penetration = 200, ExplosionRange = 2 };
    private static readonly Collider[] Boxes = new Collider[MaxFuseBoxes];
    private static readonly RayHit[] FuseHits = new RayHit[MaxFuseHits];
    private static readonly Dictionary<BaseInitSystem, (int Armor, int Pieces)> Tallies = [];
    private static Collider[] _near = new Collider[256];
    private static float[] _distances = new float[256];

    /// <summary>
    /// Releases the results of the last searches. A single plate would
    /// keep its unit in memory, and with it the battle and the map.
    /// </summary>
    public static void ClearSearchBuffers()
    {
        Array.Clear(Boxes);
        Array.Clear(_near);
        Tallies.Clear();
    }

    /// <summary>Whether a proximity fuse triggers between two positions. Friends never trigger it.</summary>
    public static bool TryDetectVTExplosion(float vtRange, BulletComponent bullet, Vector3 lastPos, Vector3 curPos,
        out BaseArmorMono? beHitBox, out Vector3 explosionPoint, out Vector3 explosionNormal)
    {
        (beHitBox, explosionPoint, explosionNormal) = (null, Vector3.Zero, Vector3.Zero);
        if (bullet.FireOwner?.baseInitSystem is not { } shooter)
            return false;

        int boxes = Physics.OverlapCapsule(lastPos, curPos, vtRange, Boxes, 1 << SceneLayers.HitBoxAABBLayer);
        if (VehicleHitBoxAABBUtil.ToggleOnColliders(Boxes.AsSpan(0, boxes), shooter) == 0)
            return false;

        // Front faces only: armour that the shell is leaving behind does not trigger it.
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

    /// <summary>
    /// Computes the damage of an explosion to the units around it: at most half the damage of the shell (for soldiers, all of it), less
    /// with distance and with the armour of the nearest pieces.
    /// </summary>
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

            // Ramming without damage is not reported, or it would count as a shot that the armour has stopped.
            if (damage > 0 || shell != RamBullet)
                verdicts[vehicle] = new DamageVerdict(damage > 0, damage, armor);
        }

        Tallies.Clear();
    }

    /// <summary>Ramming damage, as if a small charge had exploded between the vehicles.</summary>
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

    /// <summary>All plates and modules within range, those with the nearest centres first.</summary>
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
