namespace Vantrel.Engine;

/// <summary>Says which clips an <see cref="Animator"/> plays when: states, and the parameters that lead from one to the next.</summary>
[StoredName("AnimatorController")]
public sealed class AnimatorController : RecordAsset
{
    public List<AnimatorParameter> Parameters = [];

    /// <summary>Each lies over those before it.</summary>
    public List<AnimatorLayer> Layers = [];

    /// <summary>For people who walk: where the first layer mixes clips, their feet stay on the ground.</summary>
    public bool MixesFeet;
}

/// <summary>A trigger is a switch that the first transition to use it turns off again.</summary>
public enum AnimatorParameterKind { Float, Int, Bool, Trigger }

public sealed class AnimatorParameter
{
    public string Name = "";
    public AnimatorParameterKind Kind;

    /// <summary>What it begins as; 1 for a switch that is on.</summary>
    public float Value;
}

/// <summary>States of which one holds at a time. It begins in the first.</summary>
public sealed class AnimatorLayer
{
    public string Name = "";
    public float Weight = 1;

    /// <summary>It moves the nodes of these names and all below them; with none, everything.</summary>
    public List<string> Mask = [];

    public List<AnimatorState> States = [];

    /// <summary>Ways out of every state but the one they lead to. They go before the state's own.</summary>
    public List<AnimatorTransition> FromAnyState = [];
}

/// <summary>One clip, or a mixture of several that two parameters choose.</summary>
public sealed class AnimatorState
{
    public string Name = "";
    public AnimationClip? Clip;

    /// <summary>In place of the clip: clips at places on a line or a plane. Those around the parameters' place play, in step.</summary>
    public List<BlendPoint> Blend = [];

    /// <summary>The parameters that give the place. On a line, there is no second one.</summary>
    public string BlendX = "", BlendY = "";

    public float Speed = 1;

    /// <summary>A parameter that the speed is multiplied by, if any.</summary>
    public string SpeedParameter = "";

    /// <summary>Its clips are steps, and their places the velocities that they are made for. They play as fast as the parameters' velocity asks of these legs.</summary>
    public bool KeepsPace;

    public List<AnimatorTransition> Transitions = [];
}

public sealed class BlendPoint
{
    public AnimationClip? Clip;
    public Vector2 At;

    /// <summary>A person does with the left what the clip does with the right. A loop is shifted by half, so that the feet keep step.</summary>
    public bool IsMirrored;
}

public sealed class AnimatorTransition
{
    /// <summary>Name of a state of the same layer.</summary>
    public string To = "";

    /// <summary>All must hold.</summary>
    public List<AnimatorCondition> Conditions = [];

    /// <summary>Not before the state has played so far; 1 is its end.</summary>
    public float ExitTime;

    /// <summary>Seconds in which the old pose passes into the new one.</summary>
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
