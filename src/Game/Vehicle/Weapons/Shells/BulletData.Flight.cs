namespace Vantrel.Core;

// Flight of the shell.
public abstract partial class BulletData
{
    private const float MoonShare = 0.3f;

    /// <summary>The default lifetime of a shell is that of a flight over this many metres at muzzle velocity, within limits.</summary>
    private const float MaxRange = 5000;
    private const float MaxLifetime = 30;

    public float GetDrag() => warHeadMaterial?.drag ?? GetDefaultDrag();

    public float GetGravityDamper() => GameDataManager.IsMoonGravity ? gravityDamper * MoonShare : gravityDamper;

    /// <summary>Speed after a distance.</summary>
    public virtual float GetVelocityAtDistance(float distance) => BallisticSolver.SpeedAtDistance(velocity, GetDrag(), distance);

    /// <summary>Maximum duration of a flight in seconds. High arcs take longer where gravity is lower.</summary>
    public float GetMaxLifeTime()
    {
        float life = isOverrideLifeTime ? overrideLifetime : MathF.Max(GetDefaultMaxLifeTime(), GetDefaultMaxLifeTimeFromVelocity());
        return GameDataManager.IsMoonGravity && parabolaType == EParabolaType.High ? life / MoonShare : life;
    }

    public virtual float GetDefaultMaxLifeTime() => 10;

    public float GetDefaultMaxLifeTimeFromVelocity() => velocity > 0 ? Math.Clamp(MaxRange / velocity, 0, MaxLifetime) : MaxLifetime;

    public float GetDefaultDrag() => GetWarHead() switch
    {
        BulletWarHead.APHEBC or BulletWarHead.APHE => 0.045f,
        BulletWarHead.APCR => 0.047f,
        BulletWarHead.APC or BulletWarHead.APCBC or BulletWarHead.APBC => 0.033f,
        BulletWarHead.APFSDS => 0.035f,
        BulletWarHead.APDS or BulletWarHead.APDSFSLONG => 0.023f,
        BulletWarHead.HEAT or BulletWarHead.HEAT_FS => 0.066f,
        BulletWarHead.ROCKET or BulletWarHead.ATGM or BulletWarHead.TORPEDO => 0,
        BulletWarHead.HE or BulletWarHead.Smoke => 0.029f,
        BulletWarHead.HESH => 0.07f,
        BulletWarHead.Bomb => 0.05f,
        _ => 0.04f
    };
}
