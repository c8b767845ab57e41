namespace Vantrel.Core;

/// <summary>A torpedo. <see cref="BulletData.velocity"/> is its speed in the water.</summary>
[StoredName("TorpedoBullet")]
public sealed class TorpedoBullet : AbstractExplosionBullet, ITorpedoType
{
    /// <summary>Launch speed in metres per second, and its rate of decay (1/s).</summary>
    public float ejectVelocity = 30;
    public float ejectVelocityDrag = 0.2f;
    /// <summary>Running height in metres above the sea; negative below the surface.</summary>
    public float waterLevel = -1;
    /// <summary>Factor for the width of the torpedo's wake.</summary>
    public float waterFoamSize = 2;

    public override BulletWarHead GetWarHead() => BulletWarHead.TORPEDO;

    public override float GetDefaultMaxLifeTime() => 120;
}
