/*
 * Plays one motor sound and steers it by how fast turret and gun rotate. OnActivate stores a first
 * pose and requests the sound, which HandleLoaded receives once its bank is ready. FixedUpdate
 * compares poses over short windows and sets one parameter for each axis. Sound data, turret and
 * gun must be configured before activation.
 */
namespace Vantrel.Core;

public struct TurretSndxSoundModuleConfig
{
    public TurretSndxSoundData? sndxSoundData;
    public Transform? turret;
    public Transform? gun;
}

/// <summary>Sound of the motor that turns the player's turret and raises the gun.</summary>
public sealed class TurretSndxSoundModule : GameComponent<TurretSndxSoundModuleConfig>, IFixedUpdatable
{
    /// <summary>Seconds over which the speeds are measured. Single steps would make the motor stutter.</summary>
    private const float SampleWindow = 0.08f;

    private const float MaxTraverseSpeed = 25, MaxElevationSpeed = 10;

    private readonly record struct Pose(Quaternion Turret, Quaternion Gun);

    private readonly Lifetime _life = new();
    private SoundInstance _turnInstance;
    private Pose _last;
    private float _accumTime;

    public override int UpdateOrder => ComponentOrder.Visual;

    /// <summary>
    /// Local rotations leave out movement of the parent, such as the vehicle turning.
    /// </summary>
    private Pose Now => new(Config.turret!.LocalRotation, Config.gun!.LocalRotation);

    public override void OnActivate()
    {
        base.OnActivate();
        // Without this, the first window would compare with an all-zero quaternion, whose dot
        // product of 0 reads as 180 degrees.
        _last = Now;
        SndxManager.Instance.PostEvent(Config.sndxSoundData!.turretTurnEvent, Config.turret!.Position, HandleLoaded, _life.Begin());
    }

    public void FixedUpdate(float step)
    {
        _accumTime += step;
        if (_accumTime < SampleWindow)
            return;

        Pose now = Now;
        // Divides by the time really elapsed, which can exceed the window: 1 degree in 0.1 s at
        // ratio 1 gives 10.
        float scale = Config.sndxSoundData!.scaleRatio / _accumTime;
        _turnInstance.SetParameter(SndxParameterConst.VEL_H, Math.Clamp(Degrees(_last.Turret, now.Turret) * scale, 0, MaxTraverseSpeed));
        _turnInstance.SetParameter(SndxParameterConst.VEL_V, Math.Clamp(Degrees(_last.Gun, now.Gun) * scale, 0, MaxElevationSpeed));
        _last = now;
        _accumTime = 0;
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _life.End();
        if (SndxManager.IsValid)
            SndxManager.Instance.StopReleaseEvent(_turnInstance, isImmediate: false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _turnInstance = default;
        _last = default;
        _accumTime = 0;
    }

    /// <summary>The angle between two rotations in degrees. Tiny angles count as zero, or a turret at rest would hum.</summary>
    private static float Degrees(Quaternion before, Quaternion now)
    {
        // A quaternion and its negative are the same rotation, hence the absolute value.
        float likeness = MathF.Abs(Quaternion.Dot(before, now));
        // The limit is about 0.16 degrees per window. It also catches rounding above 1, where Acos
        // gives NaN.
        return likeness > 0.999999f ? 0 : float.RadiansToDegrees(2 * MathF.Acos(likeness));
    }

    private void HandleLoaded(SoundInstance instance)
    {
        _turnInstance = instance;
        // PostEvent calls this just before Start, so the sound begins with the right value.
        instance.SetParameter(SndxParameterConst.NO_POWER, Config.sndxSoundData!.isPowered ? 0 : 1);
        SndxManager.Instance.AttachInstanceToSceneNode(instance, Config.turret!);
    }
}
