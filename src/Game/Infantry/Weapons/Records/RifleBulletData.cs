namespace Vantrel.Core.FPS;

/// <summary>A bullet with a maximum range for aiming.</summary>
public interface IDamageDistance
{
    /// <summary>In metres.</summary>
    int GetDamageDistance();
}

/// <summary>The bullet of a hand weapon.</summary>
[StoredName("RifleBulletData")]
public sealed class RifleBulletData : PenetrateBullet, IDamageDistance
{
    public int DamageMaxDistance = 500;

    public int GetDamageDistance() => DamageMaxDistance;
}
