namespace Vantrel.Core;

/// <summary>Its <see cref="BulletData.velocity"/> is its speed in the water.</summary>
[StoredName("TorpedoBullet")]
public sealed class TorpedoBullet : AbstractExplosionBullet, ITorpedoType
{
    /// <summary>Out of the tube, in metres per second, and how quickly that is lost.</summary>
    public float ejectVelocity = 30;
    public float ejectVelocityDrag = 0.2f;
    /// <summary>Where it runs, in metres above the sea.</summary>
    public float waterLevel = -1;
    /// <summary>How wide its wake is.</summary>
    public float waterFoamSize = 2;

    public override BulletWarHead GetWarHead() => BulletWarHead.TORPEDO;

    public override float GetDefaultMaxLifeTime() => 120;
}
