namespace Vantrel.Engine;

/// <summary>State machine of an <see cref="Animator"/>: states with their clips, and the parameters that lead from one to the next.</summary>
[StoredName("AnimatorController")]
public sealed class AnimatorController : RecordAsset
{
    public List<AnimatorParameter> Parameters = [];

    /// <summary>Each layer is blended over those before it.</summary>
    public List<AnimatorLayer> Layers = [];

    /// <summary>Whether feet stay on the ground where the first layer blends clips. Meant for people who walk.</summary>
    public bool MixesFeet;
}

/// <summary>A trigger is a switch that the first transition to use it turns off again.</summary>
public enum AnimatorParameterKind { Float, Int, Bool, Trigger }

public sealed class AnimatorParameter
{
    public string Name = "";
    public AnimatorParameterKind Kind;

    /// <summary>Initial value; 1 for a switch that is on.</summary>
    public float Value;
}

/// <summary>One state machine. It begins in the first state.</summary>
public sealed class AnimatorLayer
{
    public string Name = "";
    public float Weight = 1;

    /// <summary>Names of the nodes or human bones that the layer moves, with all nodes below them. Empty for the whole model.</summary>
    public List<string> Mask = [];

    public List<AnimatorState> States = [];

    /// <summary>Transitions from every state but the one they lead to. They are tested before the state's own.</summary>
    public List<AnimatorTransition> FromAnyState = [];
}

/// <summary>One clip, or a blend of several that parameters choose.</summary>
public sealed class AnimatorState
{
    public string Name = "";
    public AnimationClip? Clip;

    /// <summary>
    /// Blend space in place of the clip: clips at points on a line or a plane. The clips around the point given by <see cref="BlendX"/> and
    /// <see cref="BlendY"/> are mixed, and play in step.
    /// </summary>
    public List<BlendPoint> Blend = [];

    /// <summary>Names of the parameters that give the point in the blend space. The second is empty if the clips lie on a line.</summary>
    public string BlendX = "", BlendY = "";

    public float Speed = 1;

    /// <summary>Optional parameter that multiplies the speed.</summary>
    public string SpeedParameter = "";

    /// <summary>
    /// Whether the points of a gait are the velocities that its clips are made for. The speed of the clips then follows the length of the
    /// legs and the parameters' velocity.
    /// </summary>
    public bool KeepsPace;

    public List<AnimatorTransition> Transitions = [];
}

public sealed class BlendPoint
{
    public AnimationClip? Clip;
    public Vector2 At;

    /// <summary>Whether left and right of a person are exchanged. A loop is shifted by half, so that the feet keep step.</summary>
    public bool IsMirrored;
}

public sealed class AnimatorTransition
{
    /// <summary>Name of the target state, in the same layer.</summary>
    public string To = "";

    /// <summary>Conditions that must all be true for the transition to begin.</summary>
    public List<AnimatorCondition> Conditions = [];

    /// <summary>Normalised time that the state must have played; 1 is its end.</summary>
    public float ExitTime;

    /// <summary>Seconds of the cross-fade.</summary>
    public float Duration = 0.25f;
}

public enum AnimatorTest { IsOn, IsOff, Greater, Less, Equal, NotEqual }

public sealed class AnimatorCondition
{
    public string Parameter = "";
    public AnimatorTest Test;
    public float Value;

    public bool HoldsFor(float parameter) => Test switch
    {
        AnimatorTest.IsOn => parameter != 0,
        AnimatorTest.IsOff => parameter == 0,
        AnimatorTest.Greater => parameter > Value,
        AnimatorTest.Less => parameter < Value,
        AnimatorTest.Equal => parameter == Value,
        _ => parameter != Value
    };
}
