/*
 * Moves one current preset through its stages as Tick adds up time, and writes its weight to the
 * face. AddExpression starts a run, and Enter changes the stage and restarts its clock. Idle means
 * that the preset is None, which IsBusy reports and VrmBlinkerControl uses to hold back blinks.
 */
namespace Vantrel.Core;

public enum EExpressionPreset { None = 0, Happy = 1, Angry = 2, Relaxed = 3, Surprised = 4 }

public enum EExpressionTransitionStage { None = 0, FadingIn = 1, Holding = 2, FadingOut = 3 }

/// <summary>Fades an expression of a face in, holds it, and fades it out. Only one at a time.</summary>
public sealed class VrmExpressionControl(VrmInstance face)
{
    /// <summary>
    /// Keeps the fade divisions in Tick away from zero when a caller asks for an instant fade.
    /// </summary>
    private const float MinFadeTime = 0.001f;

    /// <summary>
    /// Reset clears just these, so a new preset must be added here and in KeyOf.
    /// </summary>
    private static readonly EExpressionPreset[] AllExpressions =
        [EExpressionPreset.Happy, EExpressionPreset.Angry, EExpressionPreset.Relaxed, EExpressionPreset.Surprised];

    private EExpressionPreset _currentPreset;
    private EExpressionTransitionStage _stage;
    private float _targetWeight, _fadeInDuration, _holdDuration, _fadeOutDuration, _elapsed;

    /// <summary>Starts an expression; the previous one ends at once. Times are in seconds.</summary>
    public void AddExpression(EExpressionPreset preset, float intensity, float fadeIn, float hold, float fadeOut)
    {
        // Tick writes only the current preset, so the old one would stay visible if its weight
        // were not cleared before the switch.
        if (IsBusy())
            face.SetWeight(KeyOf(_currentPreset), 0);
        (_currentPreset, _targetWeight) = (preset, intensity);
        (_fadeInDuration, _holdDuration, _fadeOutDuration) = (MathF.Max(fadeIn, MinFadeTime), MathF.Max(hold, 0), MathF.Max(fadeOut, MinFadeTime));
        Enter(EExpressionTransitionStage.FadingIn);
    }

    public bool IsBusy() => _currentPreset != EExpressionPreset.None;

    public void Tick(float dt)
    {
        if (!IsBusy())
            return;

        _elapsed += dt;
        (float duration, float weight, EExpressionTransitionStage next) = _stage switch
        {
            EExpressionTransitionStage.FadingIn => (_fadeInDuration, _elapsed / _fadeInDuration, EExpressionTransitionStage.Holding),
            EExpressionTransitionStage.Holding => (_holdDuration, 1, EExpressionTransitionStage.FadingOut),
            _ => (_fadeOutDuration, 1 - _elapsed / _fadeOutDuration, EExpressionTransitionStage.None)
        };
        // With intensity 0.8, halfway through a fade the weight is 0.5 * 0.8 = 0.4. It must be
        // written before Enter, which may clear the preset; the last fade-out step thus leaves 0
        // on the right key.
        face.SetWeight(KeyOf(_currentPreset), Math.Clamp(weight, 0, 1) * _targetWeight);
        // At most one stage ends per Tick and surplus time is dropped, so even a hold of 0 shows
        // full weight for one Tick.
        if (_elapsed >= duration)
            Enter(next);
    }

    public void Reset()
    {
        Enter(EExpressionTransitionStage.None);
        foreach (EExpressionPreset preset in AllExpressions)
            face.SetWeight(KeyOf(preset), 0);
    }

    private static string KeyOf(EExpressionPreset preset) => preset switch
    {
        EExpressionPreset.Happy => ExpressionKey.Happy,
        EExpressionPreset.Angry => ExpressionKey.Angry,
        EExpressionPreset.Relaxed => ExpressionKey.Relaxed,
        EExpressionPreset.Surprised => ExpressionKey.Surprised,
        _ => ExpressionKey.Neutral
    };

    private void Enter(EExpressionTransitionStage stage)
    {
        (_stage, _elapsed) = (stage, 0);
        if (stage == EExpressionTransitionStage.None)
            _currentPreset = EExpressionPreset.None;
    }
}
