/*
 * Holds the data from which a new weapon clip can be made out of an existing one. An
 * AnimBakerProject owns the overlays for one character and weapon, and each AnimationOverlay keeps
 * separate timed lists for rig targets, muscles and events. RigTargetPreset picks a constraint
 * type for a bone, and EaseUtil turns elapsed time into progress according to a keyframe's ease.
 */
namespace Vantrel.Core.FPS;

// Records for authors of weapon clips. Packages may carry them; the running game reads none.

public enum ESourceSampleMode { Cycle = 0, StaticFrame = 1 }

/// <summary>
/// Linear has no case of its own in EaseUtil.Evaluate and takes the default one, as would a new
/// value added here without a case.
/// </summary>
public enum EEaseType { Linear = 0, EaseIn = 1, EaseOut = 2, EaseInOut = 3, Hold = 4, Overshoot = 5 }

public enum RigTargetType { TwoBoneIK = 0, MultiAim = 1, OverrideTransform = 2 }

public enum EBakeCompression { None = 0, Low = 1, Medium = 2, High = 3 }

/// <summary>A new clip, described as changes to another one.</summary>
[StoredName("AnimationOverlay")]
public sealed class AnimationOverlay : RecordAsset
{
    public string outputName = "NewClip", category = "";
    public AnimationClip? sourceClip;
    public ESourceSampleMode sampleMode;
    public int staticFrame;
    public int sampleRate = 30;
    public bool isLooping;
    public float durationOverride;
    public List<RigTargetDef> rigTargets = [];
    public List<RigKeyframe> rigKeyframes = [];
    public List<MuscleKeyframe> muscleKeyframes = [];
    public List<OverlayEvent> events = [];

    /// <summary>
    /// An override of 0 or less means none: the source clip's length counts then, or 1 without a
    /// clip.
    /// </summary>
    public float Duration => durationOverride > 0 ? durationOverride : sourceClip?.Length ?? 1;

    /// <summary>
    /// Adding to the public lists does not sort them, so call this before relying on time order.
    /// List.Sort is not stable: entries with equal times may change places.
    /// </summary>
    public void SortKeyframes()
    {
        rigKeyframes.Sort(static (a, b) => a.time.CompareTo(b.time));
        muscleKeyframes.Sort(static (a, b) => a.time.CompareTo(b.time));
        events.Sort(static (a, b) => a.time.CompareTo(b.time));
    }
}

public sealed class RigKeyframe
{
    public float time;
    public EEaseType ease;
    public List<RigTargetSnapshot> targets = [];
}

public sealed class RigTargetSnapshot
{
    public HumanBone bone;
    public RigTargetType type;
    public Vector3 targetPosition;
    /// <summary>
    /// Set explicitly because a default Quaternion is all zeros, which is not a rotation.
    /// </summary>
    public Quaternion targetRotation = Quaternion.Identity;
    public Vector3 hintPosition;
    public float weight = 1;
}

public sealed class MuscleKeyframe
{
    public float time;
    public EEaseType ease;
    public List<MuscleValue> muscles = [];
}

public sealed class MuscleValue
{
    public string name = "";
    public float value;
}

public sealed class OverlayEvent
{
    public float time;
    public string functionName = "", stringParameter = "";
}

public sealed class RigTargetDef
{
    public HumanBone bone;
    public RigTargetType type;
    public float weight = 1;
}

public static class RigTargetPreset
{
    /// <summary>
    /// Hands and feet each end a chain of two bones, which is what two-bone IK solves. Bones not
    /// named here, such as the spine, get OverrideTransform.
    /// </summary>
    public static RigTargetType GetDefaultType(HumanBone bone) => bone switch
    {
        HumanBone.LeftHand or HumanBone.RightHand or HumanBone.LeftFoot or HumanBone.RightFoot => RigTargetType.TwoBoneIK,
        HumanBone.Chest or HumanBone.Neck or HumanBone.Head => RigTargetType.MultiAim,
        _ => RigTargetType.OverrideTransform
    };
}

/// <summary>All overlays of one character with one weapon.</summary>
[StoredName("AnimBakerProject")]
public sealed class AnimBakerProject : RecordAsset
{
    public SceneObject? characterPrefab;
    public WeaponAttachment weaponAttachment = new();
    public string outputFolder = "Assets/";
    public List<string> categories = ["WeaponSet/Common"];
    public EBakeCompression compression = EBakeCompression.Medium;
    public List<AnimationOverlay> overlays = [];
}

public sealed class WeaponAttachment
{
    public SceneObject? prefab;
    public Vector3 positionOffset;
    /// <summary>
    /// Starts with the same rotation that ArmyAimRig gives its weapon anchor.
    /// </summary>
    public Vector3 rotationOffset = ArmyWeaponSlotConfig.WeaponLocalRotation;
}

public sealed class WeaponAttachmentJson
{
    public string prefabGuid = "";
    public float[] position = new float[3];
}

public static class EaseUtil
{
    /// <summary>
    /// With this value the curve peaks at about 1.1, near t = 0.58, before it settles at 1.
    /// </summary>
    public const float OvershootAmount = 1.70158f;

    /// <summary>Progress of a change at this fraction of its duration.</summary>
    public static float Evaluate(EEaseType ease, float t)
    {
        // Keeps times outside the change at its start or end value. Below, u runs from -1 to 0, so
        // EaseOut at t = 0.25 gives 1 - 0.5625 = 0.4375, and Overshoot still starts at 0 and ends
        // at 1.
        t = Math.Clamp(t, 0, 1);
        float u = t - 1;
        return ease switch
        {
            EEaseType.EaseIn => t * t,
            EEaseType.EaseOut => 1 - u * u,
            EEaseType.EaseInOut => Smoothing.SmoothStep(t),
            EEaseType.Hold => t >= 1 ? 1 : 0,
            EEaseType.Overshoot => 1 + (OvershootAmount + 1) * u * u * u + OvershootAmount * u * u,
            _ => t
        };
    }
}
