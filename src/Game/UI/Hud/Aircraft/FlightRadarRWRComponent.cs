/*
 * Paints the dial of the warning receiver: two rings and a cross, then a marker for each entry of
 * the radar's RWRThreats. ToScope places the markers by direction alone, at a fixed distance from
 * the centre, so the dial tells the bearing of a threat but not its range. PaintThreat picks shape
 * and colour by type and fades the marker with its age.
 */
using Avalonia;
using Avalonia.Media;
using static Vantrel.Core.RadarPainter;
using Color = Avalonia.Media.Color;

namespace Vantrel.Core;

/// <summary>
/// Dial of the radar warning receiver, north up: a triangle for a searching radar, a diamond for a lock, a disc for missile guidance.
/// </summary>
public sealed class FlightRadarRWRComponent : FlightRadarComponent
{
    private const double ThreatMarkerSize = 5;

    private static readonly Color ColorRing = Rgba(40, 80, 50, 0.4), ColorCross = Rgba(30, 70, 40, 0.25);

    protected override ScopeCanvas Canvas => View.RWRCanvas;

    /// <summary>The receiver also works while the radar is off.</summary>
    protected override bool IsWorking => Radar is not null;
    /// <summary>
    /// Fading and blinking depend on the time, so the dial needs repainting while a threat is
    /// listed, even if the list stays the same.
    /// </summary>
    protected override bool ShouldRepaint => Radar!.RWRThreats.Count > 0;

    private double Radius => Canvas.Diameter / 2 - 4;

    /// <summary>
    /// The bearing is 0 along +Z and 90 along +X; height is ignored.
    /// </summary>
    public Point ToScope(RWRThreat threat) => Canvas.Centre + GetDirection(MathF.Atan2(threat.direction.X, threat.direction.Z) * Turn.ToDegrees) * (0.75 * Radius);

    protected override void OnGenerateVisualContent(DrawingContext context)
    {
        if (Radar is not { } radar)
            return;

        DrawCircle(context, null, Stroke(ColorRing, 1), Canvas.Centre, Radius);
        DrawCircle(context, null, Stroke(ColorRing, 1), Canvas.Centre, Radius / 2);
        DrawRay(context, Stroke(ColorCross, 0.5), Canvas.Centre, 0, -Radius, Radius);
        DrawRay(context, Stroke(ColorCross, 0.5), Canvas.Centre, 90, -Radius, Radius);
        for (int i = 0; i < radar.RWRThreats.Count; i++)
            PaintThreat(context, radar.RWRThreats[i]);
    }

    private void PaintThreat(DrawingContext context, RWRThreat threat)
    {
        Point position = ToScope(threat);
        // Falls from 1 for a new warning to 0 at the end of its lifetime, and is 0.5 halfway.
        double fresh = 1 - (GameTime.Now - threat.timestamp) / BaseRadarSystem.RWRThreatLifetime;
        switch (threat.threatType)
        {
            case ERWRThreatType.Search:
                DrawPolygon(context, Fill(MultiplyAlpha(Blip, fresh)), null, Corner(0), Corner(120), Corner(240));
                break;
            // In the dark phase no case matches, so nothing is drawn. A lock shows for 0.4 s of
            // every 0.8 s.
            case ERWRThreatType.Lock when Blink(0.4f) > 0.5f:
                DrawPolygon(context, Fill(MultiplyAlpha(Warning, fresh)), null, Corner(0), Corner(90), Corner(180), Corner(270));
                break;
            // Blinks twice as fast as a lock and stays lit longer in proportion: 0.28 s of every
            // 0.4 s.
            case ERWRThreatType.Missile when Blink(0.2f) > 0.3f:
                DrawCircle(context, Fill(MultiplyAlpha(Missile, fresh)), null, position, ThreatMarkerSize);
                break;
        }

        Point Corner(double bearing) => position + GetDirection(bearing) * ThreatMarkerSize;
    }
}
