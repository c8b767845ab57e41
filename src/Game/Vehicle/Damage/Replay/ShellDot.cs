using Avalonia.Controls;
using TranslateTransform = Avalonia.Media.TranslateTransform;

namespace Vantrel.Core;

/// <summary>A dot on the picture of a replay, for example where a fragment has ended. It follows a point of the model, fades and is removed.</summary>
public sealed class ShellDot
{
    private readonly TranslateTransform _shift = new();
    private readonly Lifetime _expiry = new();
    private Control? _mark;
    private float _startTime;

    /// <summary>Reports when there is a new picture. Only then does the dot move.</summary>
    public required CertainFrameCameraRTComponent certainFrame { get; init; }
    public required Camera worldCamera { get; init; }

    /// <summary>Provides the dots, which lie in the top left corner of a panel that covers the picture.</summary>
    public required UIPoolComponent pool { get; init; }
    public required Transform root { get; init; }
    public Vector3 localPosition { get; init; }
    public float duration { get; init; } = 1;

    /// <summary>Width in layout units.</summary>
    public float scale { get; init; } = 16;

    /// <summary>Opacity and size over the life of the dot, from 0 to 1. Without curves, the dot fades evenly and keeps its size.</summary>
    public AnimationCurve? alphaCurve { get; init; }
    public AnimationCurve? scaleCurve { get; init; }

    /// <summary>Shows the dot, or restarts it.</summary>
    public void RegisterComponent()
    {
        if (_mark is null)
        {
            _mark = pool.Get();
            _mark.RenderTransform = _shift;
            certainFrame.OnTick += OnTick;
        }

        _startTime = DamageReplayClock.Now;
        Expire(_expiry.Begin()).Forget("A mark of the replay");
        OnTick();
    }

    public void OnRecycled()
    {
        _expiry.End();
        certainFrame.OnTick -= OnTick;
        if (_mark is not null)
            pool.Release(_mark);
        _mark = null;
    }

    private async Task Expire(CancellationToken token)
    {
        await DamageReplayClock.Delay(duration, token);
        OnRecycled();
    }

    private void OnTick()
    {
        if (_mark?.Parent is not Control panel || root.Object.IsGone)
            return;

        Vector3 seen = worldCamera.WorldToScreen(root.ToWorld(localPosition));
        var viewport = new Vector2(seen.X / worldCamera.PixelSize.X, 1 - seen.Y / worldCamera.PixelSize.Y);
        float age = Math.Clamp((DamageReplayClock.Now - _startTime) / duration, 0, 1), size = scale * (scaleCurve?.Evaluate(age) ?? 1);
        bool isSeen = seen.Z > 0 && viewport is { X: >= 0 and <= 1, Y: >= 0 and <= 1 };
        _mark.Opacity = isSeen ? alphaCurve?.Evaluate(age) ?? 1 - age : 0;
        _mark.Width = _mark.Height = size;
        (_shift.X, _shift.Y) = (viewport.X * panel.Bounds.Width - size / 2, viewport.Y * panel.Bounds.Height - size / 2);
    }
}
