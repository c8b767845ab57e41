using System.Reflection;

namespace Vantrel.Core.FPS;

/// <summary>
/// A weapon's own clips. Each replaces the one of its field's name in the soldiers' controller; an upright step to the left is the
/// mirrored <see cref="StrafeRight"/>.
/// </summary>
public sealed class ArmyAnimationOverrideClips
{
    private static readonly FieldInfo[] Slots = typeof(ArmyAnimationOverrideClips).GetFields();

    public AnimationClip? StandIdle, WalkFwd, WalkBwd, StrafeRight, WalkFwdRight, WalkFwdLeft, WalkBwdRight, WalkBwdLeft, Sprint;
    public AnimationClip? CrouchIdle, CrouchWalkFwd, CrouchWalkBwd, CrouchStrafeRight, CrouchStrafeLeft;
    public AnimationClip? CrouchWalkFwdRight, CrouchWalkFwdLeft, CrouchWalkBwdRight, CrouchWalkBwdLeft;
    public AnimationClip? JumpStart, JumpLoop, JumpEnd, SlideStart, SlideLoop, SlideEnd;
    public AnimationClip? BodyIdle, BodyFire, BodyReload, BodyEmptyReload, BodyWield, GrenadeThrow;

    public Dictionary<string, AnimationClip> BuildOverrideMap()
    {
        var map = new Dictionary<string, AnimationClip>();
        foreach (FieldInfo slot in Slots)
        {
            if (slot.GetValue(this) is AnimationClip clip)
                map.Add(slot.Name, clip);
        }

        return map;
    }
}
