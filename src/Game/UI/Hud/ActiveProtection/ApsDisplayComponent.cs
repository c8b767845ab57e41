/*
 * Draws launcher coverage, threats and interceptions around the vehicle. Launcher events fill
 * _cachedThreats and _flashes; Update counts their timers down and repaints the dynamic canvas, so
 * an entry vanishes unless it is refreshed. QuarterTick hashes the readiness and heading of the
 * launchers and repaints the static canvas when the hash changes. Bearings are degrees relative to
 * the hull and distances are metres, until Scale and ToPlot convert them for the canvas.
 */
using System.Runtime.InteropServices;
using Avalonia;
using Avalonia.Media;
using static Vantrel.Core.RadarPainter;
using Color = Avalonia.Media.Color;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>
/// Top-down plot of active protection, in two layers: the sectors are repainted when a launcher changes, threats and shots while there are
/// any.
/// </summary>
public sealed class ApsDisplayComponent : UIChildComponent<ApsOverlayCtrl, ApsOverlay_ViewBinding>, IUpdatable, IQuarterTickable
{
    /// <summary>
    /// In seconds. Each update that still contains a threat restarts its 0.35 s, so its marker
    /// survives shorter gaps and fades after the last sighting.
    /// </summary>
    private const float InterceptFlashDuration = 0.6f, ThreatBlipRetention = 0.35f;
    private const int FireRingSegments = 16;

    /// <summary>In the order of <see cref="EApsReadiness"/>.</summary>
    private static readonly (Color Fill, Color Border)[] CoverageColors =
    [
        (Rgba(15, 50, 25, 0.6), Rgba(40, 200, 60, 0.45)), (Rgba(60, 45, 10, 0.55), Rgba(255, 200, 40, 0.65)), (Rgba(35, 15, 15, 0.45), Rgba(180, 45, 40, 0.55))
    ];

    private static readonly Color ColorBlind = Rgba(60, 20, 20, 0.3), ColorBlindBorder = Rgba(80, 40, 40, 0.4), ColorFireRing = Rgba(255, 200, 40, 0.65);
    private static readonly Color ColorInnerZone = Rgba(10, 15, 10, 0.8), ColorInnerRing = Rgba(80, 40, 40, 0.45), ColorForwardTick = Rgba(60, 180, 80, 0.6);
    private static readonly Color ColorPriorityThreat = Rgba(255, 90, 50, 0.95), ColorInterceptOk = Rgba(40, 255, 80, 0.95);

    /// <summary>
    /// The launchers that have a component to listen to. One without a component is still painted,
    /// with the colours of Empty.
    /// </summary>
    private readonly List<VehicleApsAttachmentComponent> _watched = [];
    private readonly List<InterceptFlash> _flashes = [];
    private readonly List<CachedThreat> _cachedThreats = [];
    private float _maxDetectionRadius;
    private int _lastStaticStateHash;

    public IReadOnlyList<InterceptFlash> Flashes => _flashes;
    public IReadOnlyList<CachedThreat> Threats => _cachedThreats;

    private IReadOnlyList<VehicleApsAttachment> Launchers => ctrl.ApsAttachments;
    private Vantrel.Engine.Transform Hull => ctrl.Vehicle!.Body!;
    private Point Centre => view.ArcStaticCanvas.Centre;

    /// <summary>Length of one metre on the plot, in units of the interface.</summary>
    private double Scale => 0.44 * view.ArcStaticCanvas.Diameter / _maxDetectionRadius;

    public override void OnActivate()
    {
        base.OnActivate();
        // Needs at least one launcher, as Max throws on an empty list. The floor of 0.01 keeps
        // Scale from dividing by zero. With a radius of 50 m and a canvas diameter of 200, Scale
        // is 0.44 * 200 / 50 = 1.76, so the widest sector reaches 88 of the 100 units between
        // centre and edge.
        _maxDetectionRadius = MathF.Max(Launchers.Max(static launcher => launcher.apsProfile!.detectionRadius), 0.01f);
        _watched.AddRange(Launchers.Select(static launcher => launcher.Component).OfType<VehicleApsAttachmentComponent>());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        (view.ArcStaticCanvas.Painter, view.ArcDynamicCanvas.Painter) = (PaintSectors, PaintEvents);
        foreach (VehicleApsAttachmentComponent launcher in _watched)
        {
            Listen(launcher.OnIntercepted, OnIntercepted);
            Listen(launcher.OnThreatsUpdated, RefreshThreats);
        }
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // The painters are methods of this component, so the canvases must let go of them when it
        // stops listening.
        view.ArcStaticCanvas.Painter = view.ArcDynamicCanvas.Painter = null;
    }

    public void Update(float dt)
    {
        // Tested before the timers run down, so the frame that removes the last entry still
        // repaints and wipes it from the canvas.
        if (_flashes.Count + _cachedThreats.Count == 0)
            return;

        // The entries are structs, so the loop needs references into the list's storage; changes
        // to copies would be lost. The list must not change size while such a span is in use,
        // hence the removal afterwards.
        foreach (ref InterceptFlash flash in CollectionsMarshal.AsSpan(_flashes))
            flash.Timer -= dt;
        foreach (ref CachedThreat threat in CollectionsMarshal.AsSpan(_cachedThreats))
            threat.StaleTimer -= dt;
        _flashes.RemoveAll(static flash => flash.Timer <= 0);
        _cachedThreats.RemoveAll(static threat => threat.StaleTimer <= 0);
        view.ArcDynamicCanvas.InvalidateVisual();
    }

    public void QuarterTick(float interval)
    {
        int hash = 0;
        // Bearings count in whole degrees: a launcher turning from 10.2 to 10.4 leaves the hash
        // alone, while 10.6 becomes 11 and causes a repaint. Turning the hull and launcher
        // together changes nothing, since bearings are relative to the hull.
        for (int i = 0; i < Launchers.Count; i++)
            hash = HashCode.Combine(hash, ApsReadiness.Of(Launchers[i].Component), IntMath.Round(BearingOf(Launchers[i].GetForward())));
        if (hash != _lastStaticStateHash)
            view.ArcStaticCanvas.InvalidateVisual();
        _lastStaticStateHash = hash;
    }

    /// <summary>Bearing in degrees, clockwise from the nose.</summary>
    private float BearingOf(Vector3 direction)
    {
        // Z is forward and X is right, and height is ignored: (0, 0, 1) gives 0, (1, 0, 0) gives
        // 90 and (-1, 0, 0) gives -90.
        Vector3 own = Hull.DirectionToLocal(direction);
        return float.RadiansToDegrees(MathF.Atan2(own.X, own.Z));
    }

    /// <summary>
    /// Distances beyond the plot are clamped to its rim, where the bearing still holds but the
    /// distance does not.
    /// </summary>
    private Point ToPlot(float bearing, float metres) => Centre + GetDirection(bearing) * Scale * MathF.Min(metres, _maxDetectionRadius);

    /// <summary>
    /// Bearing and distance are fixed at the moment of the shot, so the flash does not follow later
    /// movement of the hull.
    /// </summary>
    private void OnIntercepted(APSInterceptInfo shot) => _flashes.Add(
        new InterceptFlash(BearingOf(shot.interceptDirection), Vector3.Distance(shot.interceptPoint, Hull.Position), shot.isSuccessful, InterceptFlashDuration));

    /// <summary>Shows each threat once, even if several launchers detect it, with the fire radius of the launcher that is about to fire.</summary>
    private void RefreshThreats()
    {
        // The loop below can only set the flag, so without this reset a threat would stay marked
        // after a launcher turned to another target.
        foreach (ref CachedThreat threat in CollectionsMarshal.AsSpan(_cachedThreats))
            threat.IsPriority = false;

        for (int i = 0; i < Launchers.Count; i++)
        {
            if (Launchers[i] is not { Component: { } launcher, apsProfile: { } profile })
                continue;

            for (int j = 0; j < launcher.DetectedThreats.Count; j++)
            {
                APSThreatInfo seen = launcher.DetectedThreats[j];
                // The reference points into the list's storage and is valid only until the list
                // grows, so the entry is written before the next lookup.
                ref CachedThreat threat = ref GetOrAddThreat(seen.bulletUid);
                bool isPriority = seen.bulletUid == launcher.PriorityThreatBulletUid;
                // The launcher with priority decides the fire radius. If A (20 m) is about to fire
                // and B (30 m) merely sees the threat, the order A, B keeps 20, and B, A replaces
                // 30 with 20. If both have priority, the later one wins. Bearing and distance come
                // from the last launcher that sees the threat.
                threat = new CachedThreat(seen.bulletUid, BearingOf(seen.direction), seen.normalizedDistance * profile.detectionRadius,
                    threat.IsPriority && !isPriority ? threat.FireRadius : profile.fireRadius, ThreatBlipRetention, isPriority || threat.IsPriority);
            }
        }
    }

    /// <summary>
    /// An unknown uid appends a default entry, which the caller must fill at once.
    /// </summary>
    private ref CachedThreat GetOrAddThreat(long bulletUid)
    {
        int index = 0;
        while (index < _cachedThreats.Count && _cachedThreats[index].BulletUid != bulletUid)
            index++;
        if (index == _cachedThreats.Count)
            _cachedThreats.Add(default);
        // Taken after Add, which may move the list to a new array.
        return ref CollectionsMarshal.AsSpan(_cachedThreats)[index];
    }

    private void PaintSectors(DrawingContext context)
    {
        // Paint the blind sectors of all launchers first, so that none darkens a sector that another launcher covers.
        foreach (VehicleApsAttachment launcher in Launchers)
        {
            (float from, float to) = CoverageOf(launcher);
            // The blind sector runs from the end of the coverage round to its start. With coverage
            // from -30 to 90, it spans 90 to 330.
            DrawWedge(context, Fill(ColorBlind), Stroke(ColorBlindBorder, 1), Centre, Scale * launcher.apsProfile!.detectionRadius, to, from + 360);
        }

        foreach (VehicleApsAttachment launcher in Launchers)
        {
            APSProfile profile = launcher.apsProfile!;
            (float from, float to) = CoverageOf(launcher);
            (Color fill, Color border) = CoverageColors[(int)ApsReadiness.Of(launcher.Component)];
            DrawWedge(context, Fill(fill), Stroke(border, 1), Centre, Scale * profile.detectionRadius, from, to);
            // Capped so that the fire ring stays within the launcher's own wedge.
            DrawDashedArc(context, Stroke(ColorFireRing, 1), Centre, Scale * MathF.Min(profile.fireRadius, profile.detectionRadius), from, to, FireRingSegments);
            DrawCircle(context, Fill(ColorInnerZone), Stroke(ColorInnerRing, 1), Centre, Scale * profile.minInterceptRadius);
        }

        // The vehicle marker and forward tick have fixed sizes, independent of Scale, and come
        // last so that no sector covers them.
        DrawPolygon(context, Fill(Blip), null, Centre + new Way(0, -5), Centre + new Way(-3.5, 4), Centre + new Way(3.5, 4));
        DrawRay(context, Stroke(ColorForwardTick, 1), Centre, 0, 14, 22);
    }

    private (float From, float To) CoverageOf(VehicleApsAttachment launcher)
    {
        // The ends are not wrapped at 180, which keeps From below To: a middle of 170 with an
        // angle of 60 gives 140 to 200.
        float middle = BearingOf(launcher.GetForward()), half = launcher.apsProfile!.coverageAngle / 2;
        return (middle - half, middle + half);
    }

    private void PaintEvents(DrawingContext context)
    {
        foreach (CachedThreat threat in _cachedThreats)
            PaintThreat(context, threat);

        foreach (InterceptFlash flash in _flashes)
        {
            // Falls from 1 to 0, so the ring grows as it fades: with 0.3 s left it is 0.5, which
            // gives a radius of 6.
            float left = flash.Timer / InterceptFlashDuration;
            Color color = MultiplyAlpha(flash.IsSuccessful ? ColorInterceptOk : Missile, left);
            Point position = ToPlot(flash.Bearing, flash.Distance);
            DrawCircle(context, null, Stroke(color, flash.IsSuccessful ? 1.5 : 2), position, double.Lerp(10, 2, left));
            DrawCircle(context, Fill(color), null, position, 2);
        }
    }

    /// <summary>Draws a threat as a ring with a tail. Instead of the tail, the next target has an arrow to the point of interception.</summary>
    private void PaintThreat(DrawingContext context, CachedThreat threat)
    {
        Point position = ToPlot(threat.Bearing, threat.Distance);
        IPen pen = Stroke(MultiplyAlpha(threat.IsPriority ? ColorPriorityThreat : Warning, threat.StaleTimer / ThreatBlipRetention), 1);
        DrawCircle(context, null, pen, position, threat.IsPriority ? 6 : 3);
        if (!threat.IsPriority)
        {
            // The negative length turns the tail against the bearing, towards the centre of the
            // plot.
            DrawRay(context, pen, position, threat.Bearing, 0, -7);
            return;
        }

        Point tip = ToPlot(threat.Bearing, threat.FireRadius);
        // The vector back points away from the centre, so the two strokes of the arrowhead open
        // outwards from its tip.
        Way back = GetDirection(threat.Bearing) * 5, side = GetDirection(threat.Bearing + 90) * 3;
        DrawCircle(context, pen.Brush, null, position, 3.5);
        context.DrawLine(pen, position, tip);
        context.DrawLine(pen, tip, tip + back + side);
        context.DrawLine(pen, tip, tip + back - side);
    }

    /// <summary>Bearing in degrees from the nose, distance in metres, and the seconds left on the screen.</summary>
    public record struct InterceptFlash(float Bearing, float Distance, bool IsSuccessful, float Timer);

    /// <inheritdoc cref="InterceptFlash"/>
    public record struct CachedThreat(long BulletUid, float Bearing, float Distance, float FireRadius, float StaleTimer, bool IsPriority);
}
