namespace Vantrel.Core;

/// <summary>Shells that work by the blast.</summary>
public abstract class AbstractExplosionBullet : BulletData
{
    /// <summary>In metres.</summary>
    public float ExplosionRange;
    public float maxDamagePershell = 50;
    public float forceModuleDestroyedRange;
}

/// <summary>A high-explosive shell.</summary>
[StoredName("ExplosionBullet")]
public class ExplosionBullet : AbstractExplosionBullet
{
    public ExplosionWarhead explosionWarhead = ExplosionWarhead.HE;
}

/// <summary>The charge with which a vehicle blows itself up.</summary>
[StoredName("SelfExplodeBullet")]
public sealed class SelfExplodeBullet : ExplosionBullet;

/// <summary>Shells that go through armour.</summary>
public abstract class AbstractPenetrateBullet : BulletData
{
    /// <summary>It loses force on the way.</summary>
    public bool isDeclineByDistance = true;
}

/// <summary>A solid or filled shot.</summary>
[StoredName("PenetrateBullet")]
public class PenetrateBullet : AbstractPenetrateBullet
{
    public PenetrateWarhead warhead = PenetrateWarhead.AP;
}

/// <summary>Shaped charges.</summary>
public abstract class AbstractHeatBullet : AbstractPenetrateBullet
{
    public override bool IsHEATWarHead() => true;
}

[StoredName("HEATBullet")]
public sealed class HEATBullet : AbstractHeatBullet
{
    public HEATBulletWarhead heatBulletWarhead = HEATBulletWarhead.HEAT;
}
