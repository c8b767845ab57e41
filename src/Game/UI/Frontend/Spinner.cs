/*
 * Replaces the element's RenderTransform with its own, which turns only while the owner keeps
 * calling Update.
 */
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Loading spinner: rotates an element once a second.</summary>
public sealed class Spinner
{
    private const float DegreesPerSecond = 360;

    private readonly RotateTransform _turn = new();

    public Spinner(Control element) => element.RenderTransform = _turn;

    /// <summary>
    /// A delta of 0.25 adds 90 degrees.
    /// </summary>
    public void Update() => _turn.Angle = (_turn.Angle + DegreesPerSecond * GameTime.RealDelta) % 360;
}
