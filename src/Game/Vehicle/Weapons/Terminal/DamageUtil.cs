namespace Vantrel.Core;

/// <summary>Damage in hit points without a shell that strikes: by blast, and by ramming.</summary>
public static class DamageUtil
{
    private const int MostColliders = 16;

    /// <summary>Each millimetre that the blast does not pierce takes off so many points.</summary>
    private const float PointsPerMillimetre = 1.3f;

    private const short RamCalibre = 50;
    private const short RamPenetration = 200;
    private const float RamRange = 2;

    private static readonly Collider[] Near = new Collider[MostColliders];

    /// <summary>Half the damage of the shell at most, less with every metre and with the armour of the nearest parts.</summary>
    public static void DoSplashDamage(HitContext hit, DamageVerdicts verdicts)
    {
        BulletData shell = hit.BulletData;
        float range = shell.GetExplosiveFragRange();
        int count = Physics.OverlapSphere(hit.HitPoint, range, Near, RayUtil.ArmourMask);
        var armorOf = new Dictionary<BaseInitSystem, int>();
        foreach (Collider collider in Near.Take(count).OrderBy(collider => Vector3.DistanceSquared(collider.Bounds.Center, hit.HitPoint)))
        {
            if (BaseArmorMono.GetFromCollider(collider) is not { } piece || piece.GetOwner() is not { } vehicle ||
                verdicts.TryGetValue(vehicle, out DamageVerdict verdict) && verdict.IsPenetrated)
                continue;

            int armor = armorOf[vehicle] = armorOf.GetValueOrDefault(vehicle) + piece.GetArmorFromPosition(shell, hit.HitPoint);
            if (!piece.CanActAsPenetrated())
                continue;

            int most = shell.GetBoxMullerSamplingDamage(hit.FireOwner, hit.Distance);
            Bounds box = collider.Bounds;
            float left = Math.Clamp(1 - Vector3.Distance(hit.HitPoint, Vector3.Clamp(hit.HitPoint, box.Min, box.Max)) / range, 0, 1);
            float stopped = Math.Clamp((armor - shell.GetPenetration(hit.FireOwner, hit.Distance)) * PointsPerMillimetre, 0, most);
            int damage = Whole.Truncate(Math.Clamp(most * 0.5f * left - stopped, 0, most));
            verdicts[vehicle] = new DamageVerdict(damage > 0, damage, armor);
        }
    }

    /// <summary>A vehicle runs into another one: as if a small charge had gone off between them.</summary>
    public static void DoRamDamage(Collision collision, VehicleInitSystem self, VehicleInitSystem target)
    {
        if (self.vehicleComponents is not { mainTankFire: { } gun, rigidbody: { } own } || target.GetRigidbody() is not { } other)
            return;

        float speed = collision.RelativeVelocity.Length();
        float damage = own.Mass / (own.Mass + other.Mass) * (2 * speed) * (2 * speed) * own.Mass / 200000 * BulletData.Rules.ramDamageCoff;
        var blow = new ExplosionBullet
        {
            caliber = RamCalibre,
            penetration = RamPenetration,
            ExplosionRange = RamRange,
            damage = (short)Math.Clamp(Whole.Truncate(damage), 0, short.MaxValue)
        };
        blow.AsyncProcessSplashHitContext(new HitContext
        {
            BulletUid = 0,
            ShellVelocity = speed,
            Distance = 0,
            BulletDir = speed > 0 ? collision.RelativeVelocity / speed : Vector3.Zero,
            HitPoint = collision.Contacts[0].Point,
            BulletData = blow,
            FireOwner = gun
        }).Forget("Ram damage");
    }
}
