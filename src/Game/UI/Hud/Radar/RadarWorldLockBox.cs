/*
 * Draws a diamond and a distance text over a point in the world by projecting that point onto the
 * parent panel. TrackLockedTarget checks the radar and passes the target's position on to Track,
 * which a caller can also use directly with any position. Track moves the box and requests a
 * repaint only when the look has changed; Paint then reads that look from _drawnState. The box
 * stays a child of the parent, visible or hidden, until Dispose removes it.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Color = Avalonia.Media.Color;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>Diamond over the target that a radar has locked. Closes in when it appears, and blinks while the lock is degraded.</summary>
public sealed class RadarWorldLockBox : IDisposable
{
    private const float AcquireDuration = 0.22f;

    /// <summary>Height above the target's feet, in metres.</summary>
    private const float HeightOffset = 2;

    private readonly Panel _parent;
    private readonly Panel _box;
    private readonly ScopeCanvas _diamond = new();
    private readonly TextBlock _label = new();
    private readonly TranslateTransform _translation = new();
    private readonly Color _color;
    private float _acquireTime;
    /// <summary>
    /// Look that Paint uses: Closed runs from 0 (just appeared) to 1 (settled), and IsDimmed is the
    /// dark half of a blink.
    /// </summary>
    private (float Closed, bool IsDimmed) _drawnState;
    private bool _degraded;
    /// <summary>
    /// Rounded distance in the label; null until the first Track that reaches the label, so that
    /// one writes the text whatever the distance.
    /// </summary>
    private int? _lastDist;

    public RadarWorldLockBox(Panel parent, Color color, float size, string labelClass)
    {
        (_parent, _color, _diamond.Painter) = (parent, color, Paint);
        _label.Classes.Add(labelClass);
        _box = new Panel
        {
            Width = size,
            Height = size,
            HorizontalAlignment = HorizontalAlignment.Left,
            VerticalAlignment = VerticalAlignment.Top,
            IsHitTestVisible = false,
            IsVisible = false,
            RenderTransform = _translation,
            Children = { _diamond, _label }
        };
        // Index 0 puts the box behind the children that the parent already has.
        parent.Children.Insert(0, _box);
    }

    public void TrackLockedTarget(BaseRadarSystem? radar, Camera? camera)
    {
        // One pattern covers a missing radar, another work mode, no locked target and a dead
        // target; each of them hides the box.
        if (radar is not { WorkMode: ERadarWorkMode.TRK, LockedTarget: { target: { IsAlive: true } target } contact })
        {
            Hide();
            return;
        }

        SetDegraded(radar.IsLockDegraded);
        Track(camera, target.GetPosition() + Vector3.UnitY * HeightOffset, contact.distance);
    }

    public void Track(Camera? camera, Vector3 position, float distance)
    {
        if (!WorldUIProjector.TryBegin(_parent, camera, out WorldUIProjector view))
            return;

        if (!view.TryProject(position, float.PositiveInfinity, out Vector2 point))
        {
            Hide();
            return;
        }

        (_translation.X, _translation.Y) = (point.X - _box.Width / 2, point.Y - _box.Height / 2);
        // The time restarts only when a hidden box appears, so a target that stays in view doesn't
        // replay the animation, but one that returns after Hide does.
        if (!_box.IsVisible)
            (_box.IsVisible, _acquireTime) = (true, GameTime.Now);

        // Falls from 1 to 0 in 0.22 s. Squaring it makes the diamond close quickly and then
        // settle: after 0.11 s open is 0.5, and Closed is already 1 - 0.25 = 0.75.
        float open = 1 - Math.Clamp((GameTime.Now - _acquireTime) / AcquireDuration, 0, 1);
        var look = (1 - open * open, _degraded && RadarPainter.IsBlinkOff);
        if (look != _drawnState)
            _diamond.InvalidateVisual();
        if (IntMath.Round(distance) != _lastDist)
            _label.Text = RadarPainter.FormatDistance(distance);
        (_drawnState, _lastDist) = (look, IntMath.Round(distance));
    }

    public void Hide() => _box.IsVisible = false;
    public void SetDegraded(bool isDegraded) => _degraded = isDegraded;
    public void Dispose() => _parent.Children.Remove(_box);

    private void Paint(DrawingContext context)
    {
        Point centre = _diamond.Centre;
        // Distance from the centre to each corner. With a diameter of 100 it shrinks from 50 to
        // 34; at Closed 0.75 it is 38.
        double half = _diamond.Diameter * double.Lerp(0.5, 0.34, _drawnState.Closed);
        Color color = RadarPainter.MultiplyAlpha(_color, double.Lerp(0.45, 1, _drawnState.Closed) * (_drawnState.IsDimmed ? 0.25 : 1));
        RadarPainter.DrawPolygon(context, null, RadarPainter.Stroke(color, 2),
            centre - new Way(0, half), centre + new Way(half, 0), centre + new Way(0, half), centre - new Way(half, 0));
    }
}
