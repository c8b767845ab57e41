namespace Vantrel.Core.Data;

public enum BulletApplyDamageType { DirectHit = 0, SplashDamage = 1 }

public enum BulletHitArmorType { HitArmorTypeNone = 0, HitArmorTypeHitBox = 1, HitArmorTypeInternalModule = 2 }

/// <summary>A weapon has launched a projectile.</summary>
[LuaApi]
public struct BulletFiredInfo
{
    public long bulletUID;
    public Vector3 pos;
    public Quaternion rot;

    /// <summary>Direction of flight relative to <see cref="rot"/>, with the deviation; zero if the projectile chooses a random deviation.</summary>
    public Vector3 dispersionDir;
    public bool useGravity;
}

/// <summary>A projectile has hit something or exploded.</summary>
public struct BulletApplyDamageInfo
{
    public BulletApplyDamageType damageType;
    public long bulletUID;

    /// <summary>Index of the armour piece within its unit.</summary>
    public long hitBoxIndex;
    public long hitPlayerID;
    public Vector3 bulletDir;
    public Vector3 hitPoint;
    public Vector3 hitRelativePointToHitBox;
    public Vector3 hitNormal;
    public float degree;
    public float distance;
    public float velocity;
    public BulletHitArmorType hitArmorType;
    public Vector3 localBulletDir;
}
