namespace Vantrel.Core;

/// <summary>A projectile in flight. All of them are moved together; what is drawn follows between two steps.</summary>
public abstract class AbstractBulletComponent : IRecyable
{
    public Vector3 Position;
    public Quaternion Rotation = Quaternion.Identity;

    /// <summary>Where it is drawn.</summary>
    public Vector3 SmoothedPosition;
    public Quaternion SmoothedRotation = Quaternion.Identity;

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, Rotation);

    public virtual void OnRecycled()
    {
        Position = SmoothedPosition = default;
        Rotation = SmoothedRotation = Quaternion.Identity;
    }
}

/// <summary>A shell.</summary>
public class BulletComponent : AbstractBulletComponent
{
    public long BulletUid;

    /// <summary>Seconds since it was fired.</summary>
    public float T;
    public float LifeTime;

    /// <summary>It only shows a shot, and harms nobody.</summary>
    public bool IsFakeBullet;

    /// <summary>Where it was fired.</summary>
    public Vector3 P0;
    public BulletData? BulletData;
}
