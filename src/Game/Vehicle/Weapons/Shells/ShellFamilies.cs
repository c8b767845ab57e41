using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>Shells that work by the blast.</summary>
public abstract class AbstractExplosionBullet : BulletData
{
    /// <summary>In metres.</summary>
    public float ExplosionRange;
    public float maxDamagePershell = 50;
    public float forceModuleDestroyedRange;

    /// <summary>Neither distance nor luck matter to the blast.</summary>
    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance)
    {
        int value = fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(penetration) ?? penetration;
        return (value, value);
    }
}

/// <summary>A high-explosive shell.</summary>
[StoredName("ExplosionBullet")]
public class ExplosionBullet : AbstractExplosionBullet
{
    public ExplosionWarhead explosionWarhead = ExplosionWarhead.HE;

    public override BulletWarHead GetWarHead() => (BulletWarHead)explosionWarhead;
}

/// <summary>The charge with which a vehicle blows itself up.</summary>
[StoredName("SelfExplodeBullet")]
public sealed class SelfExplodeBullet : ExplosionBullet
{
    public override float GetRicochetProb(float normalAngle, int armorThick) => 0;
}

/// <summary>Shells that go through armour.</summary>
public abstract class AbstractPenetrateBullet : BulletData
{
    /// <summary>It loses force on the way.</summary>
    public bool isDeclineByDistance = true;

    public override bool IsDemarrePeneration() => true;

    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance)
    {
        int value = isDeclineByDistance ? Whole.Truncate(penetration - Rules.pRule.distanceDeclineRatio * targetDistance) : penetration;
        return Spread(fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(value) ?? value);
    }
}

/// <summary>A solid or filled shot.</summary>
[StoredName("PenetrateBullet")]
public class PenetrateBullet : AbstractPenetrateBullet
{
    public PenetrateWarhead warhead = PenetrateWarhead.AP;

    public override BulletWarHead GetWarHead() => (BulletWarHead)warhead;
}

/// <summary>A belt of mixed shells, which fly one after the other and then from the first again.</summary>
[StoredName("ChainBulletData")]
public sealed class ChainBulletData : PenetrateBullet
{
    public List<BulletData> chainBullets = [];

    public override BulletData GetActualBullet(long uid)
    {
        if (chainBullets.Count == 0)
            return this;

        BulletUIDUtil.DecodeUID(uid, out _, out _, out long fireIndex, out _);
        return chainBullets[(int)(fireIndex % chainBullets.Count)];
    }
}

/// <summary>Shaped charges: a jet of metal that is as strong at any distance.</summary>
public abstract class AbstractHeatBullet : AbstractPenetrateBullet
{
    public override bool IsDemarrePeneration() => false;
    public override bool IsHEATWarHead() => true;
    public override float GetVelocityAtDistance(float distance) => velocity;

    public override (int Min, int Max) GetPenetrationRange(IBaseFireSystem? fireOwner, float targetDistance) =>
        Spread(fireOwner?.PenetrateBuffededCoff.GetBuffValueInt(penetration) ?? penetration);
}

[StoredName("HEATBullet")]
public sealed class HEATBullet : AbstractHeatBullet
{
    public HEATBulletWarhead heatBulletWarhead = HEATBulletWarhead.HEAT;

    public override BulletWarHead GetWarHead() => (BulletWarHead)heatBulletWarhead;
}
