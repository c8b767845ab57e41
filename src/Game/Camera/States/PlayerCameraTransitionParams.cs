namespace Vantrel.Core;

public enum EPlayerCameraBlendFunction { Linear = 0, Cubic = 1, EaseIn = 2, EaseOut = 3, EaseInOut = 4 }

/// <summary>The transition between two views.</summary>
/// <param name="BlendTime">In seconds; 0 cuts.</param>
/// <param name="BlendFunction">Easing of the new view's weight.</param>
/// <param name="BlendExp">Exponent of the easing.</param>
public readonly record struct PlayerCameraTransitionParams(float BlendTime, EPlayerCameraBlendFunction BlendFunction, float BlendExp)
{
    public static readonly PlayerCameraTransitionParams Cut = new(0, EPlayerCameraBlendFunction.EaseOut, 2);

    /// <summary>A short blend, for two views of the same vehicle.</summary>
    public static readonly PlayerCameraTransitionParams Quick = new(0.3f, EPlayerCameraBlendFunction.EaseOut, 2);

    /// <summary>The weight of the new view when this share of the time is over.</summary>
    public float GetBlendAlpha(float timePct) => BlendFunction switch
    {
        EPlayerCameraBlendFunction.Cubic => Smoothing.SmoothStep(timePct),
        EPlayerCameraBlendFunction.EaseIn => MathF.Pow(timePct, BlendExp),
        EPlayerCameraBlendFunction.EaseOut => MathF.Pow(timePct, 1 / BlendExp),
        EPlayerCameraBlendFunction.EaseInOut when timePct < 0.5f => 0.5f * MathF.Pow(2 * timePct, BlendExp),
        EPlayerCameraBlendFunction.EaseInOut => 1 - 0.5f * MathF.Pow(2 * (1 - timePct), BlendExp),
        _ => timePct
    };
}
