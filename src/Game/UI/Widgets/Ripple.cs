using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>A disc that grows and fades where a finger has touched the screen.</summary>
public sealed class Ripple : Control
{
    /// <summary>Opacity at the start, and the fraction of the final size at which the ripple has faded out.</summary>
    private const double FirstOpacity = 0.6, FadedShare = 0.55;

    private double _scale, _share;

    public Ripple() => (IsHitTestVisible, IsVisible) = (false, false);

    public bool IsRippling => IsVisible;

    /// <param name="speed">Rate at which it approaches its final size, per second.</param>
    /// <param name="shapeSize">Final size, as a multiple of the element's own.</param>
    public void AsyncRippleAnimation(float speed, float shapeSize, float totalTime) => Play(speed, shapeSize, totalTime).Forget("A ripple");

    public override void Render(DrawingContext context)
    {
        double radius = Bounds.Width / 2 * _scale, opacity = FirstOpacity * Math.Max(0, 1 - _share / FadedShare);
        context.DrawEllipse(new SolidColorBrush(Colors.White, opacity), null, new Point(Bounds.Width / 2, Bounds.Height / 2), radius, radius);
    }

    /// <summary>Runs in real time, as the screen can also be touched while the game is paused.</summary>
    private async Task Play(float speed, float shapeSize, float totalTime)
    {
        IsVisible = true;
        _scale = 0;
        for (float played = 0; played < totalTime; played += GameTime.RealDelta)
        {
            _scale += (shapeSize - _scale) * Math.Clamp(GameTime.RealDelta * speed, 0, 1);
            _share = _scale / shapeSize;
            InvalidateVisual();
            await Frame.Drawn();
        }

        IsVisible = false;
    }
}
