/*
 * Turns the game's colours into Avalonia brushes, both as shared fields and on demand through
 * Brush. The fields are built once, when the class is first used, and are immutable, so many
 * controls can share them.
 */
using Avalonia.Media;
using Avalonia.Media.Immutable;
using GameColor = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Brushes for the colours of teams and states.</summary>
public static class HudColors
{
    public static readonly IImmutableBrush Friend = Brush(TeamManager.FriendTeamColor);
    public static readonly IImmutableBrush Enemy = Brush(TeamManager.EnemyTeamColor);
    public static readonly IImmutableBrush Neutral = Brush(TeamManager.NeutralColor);

    /// <summary>Colours for states, such as ready, waiting and not ready.</summary>
    public static readonly IImmutableBrush Good = Brush(GameColor.Green);
    public static readonly IImmutableBrush Fair = Brush(new GameColor(1, 0.92156863f, 0.015686275f));
    public static readonly IImmutableBrush Bad = Brush(GameColor.Red);
    public static readonly IImmutableBrush Plain = Brush(GameColor.White);

    /// <summary>
    /// Avalonia takes alpha first, unlike the constructor used for Fair.
    /// </summary>
    public static IImmutableBrush Brush(GameColor color) => new ImmutableSolidColorBrush(new Avalonia.Media.Color(
        Channel(color.A), Channel(color.R), Channel(color.G), Channel(color.B)));

    /// <summary>
    /// Maps 0 to 1 onto 0 to 255, clamping first so that the cast can't overflow. Fair's green,
    /// 0.92156863, becomes 235, and its blue 4.
    /// </summary>
    private static byte Channel(float value) => (byte)MathF.Round(Math.Clamp(value, 0, 1) * byte.MaxValue);
}
