namespace Vantrel.Core.FPS;

[StoredName("FPWeaponRecoilData")]
public sealed class FPWeaponRecoilData : ToolBarScriptableObject
{
    public ArmyCameraRecoil? fpCameraRecoil;

    /// <summary>Stored in files, but unused: the model moves by the soldier's clips.</summary>
    public ArmyWeaponRecoil? fpWeaponModelRecoil;
}

/// <summary>Recoil of the player's view. Kicks are in tenths of degrees: X down, Y to the right.</summary>
public sealed class ArmyCameraRecoil
{
    /// <summary>Factor on the kick while aiming.</summary>
    public float AimMultiplier = 0.75f;
    public float RecoilPatternMultiplier = 1;

    /// <summary>Additional kick for each shot of a burst, in order. The last entry applies to all further shots.</summary>
    public List<Vector2> RecoilPattern = [];
    public float RecoilControlDelay = 1;
    public float RecoilControlDuration = 3;
    public RecoilForce ShootForce = new();
    public CameraShakeSettings? ShootShake;
}

public sealed class CameraShakeSettings
{
    public Vector3 PositionAmplitude;

    /// <summary>Degrees of pitch and of yaw.</summary>
    public Vector3 RotationAmplitude;

    /// <summary>Remaining strength of the shake, over the elapsed fraction of its duration.</summary>
    public AnimationCurve? Decay = AnimationCurve.Ease(0, 1, 1, 0);
    public float Duration = 2;
    public float Speed = 1;
}

public sealed class ArmyWeaponRecoil
{
    public AnimationCurve RecoilOverTime = new();
    public RecoilForce ShootForce = new();
    public RecoilForce AimShootForce = new();
    public RecoilForce DryFireForce = new();
    public RecoilForce ChangeFireModeForce = new();
}

public sealed class RecoilForce
{
    /// <summary>X is the kick in pitch; the one in yaw is random, up to Y to each side.</summary>
    public Vector3 RotForce;
    public Vector3 PosForce;
    public int Distribution;
    public ForceJitter JitterForce;

    /// <summary>Maximum random deviation of the force, as a fraction.</summary>
    public struct ForceJitter
    {
        public float xJitter;
        public float yJitter;
        public float zJitter;
    }
}

/// <summary>A nudge of the view, in degrees of pitch and yaw.</summary>
public sealed class SpringForce
{
    public Vector3 Force;
    public int Distribution = 1;

    public static SpringForce Default => new();
}

public sealed class DelayedCameraForce
{
    /// <summary>Delay in seconds after the shot or the start of the reload.</summary>
    public float delay;
    public SpringForce Force = new();
}
