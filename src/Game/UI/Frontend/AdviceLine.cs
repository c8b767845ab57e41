using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A label that shows one tip after another, with a short pause between two.</summary>
public sealed class AdviceLine(TextBlock label)
{
    private const float AdviceInterval = 5;
    private const float AdviceFadeDuration = 0.6f;

    private int _adviceIndex = -1;
    private float _adviceTimer;
    private bool _adviceVisible;

    /// <summary>Restarts the cycle. The next tip appears in the next frame.</summary>
    public void Reset()
    {
        _adviceIndex = -1;
        _adviceTimer = AdviceFadeDuration;
        _adviceVisible = false;
        label.Opacity = 0;
    }

    public void Update()
    {
        _adviceTimer += GameTime.RealDelta;
        if (_adviceTimer < (_adviceVisible ? AdviceInterval : AdviceFadeDuration))
            return;

        _adviceTimer = 0;
        _adviceVisible = !_adviceVisible;
        label.Opacity = _adviceVisible ? 1 : 0;
        if (_adviceVisible)
            label.Text = GameAdviceHelper.GetRandomAdvice(ref _adviceIndex);
    }
}
