using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using static Vantrel.Core.RadarPainter;
using Color = Avalonia.Media.Color;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>
/// PPI scope (plan position indicator), in three layers: the grid is painted once, the sweep once and then rotated, the contacts thirty
/// times a second.
/// </summary>
public sealed class GroundAARadarDisplayComponent : BaseRadarDisplayComponent, ILateUpdatable
{
    private const float LockBoxSize = 46;
    private const double ConfirmedBlipRadius = 2.4, HaloRadius = 6, LockedBoxHalf = 12, BracketHalf = 8, BracketArm = 4;

    private static readonly Color ColorGrid = Rgba(24, 135, 42, 0.34), ColorGridOuter = Rgba(45, 235, 72, 0.78), ColorBearing = Rgba(22, 115, 38, 0.28);
    private static readonly Color ColorMinorTick = Rgba(35, 190, 55, 0.44), ColorSweepCore = Rgba(75, 255, 105, 0.96), ColorSweepGlow = Rgba(45, 245, 75, 0.16);
    private static readonly Color ColorBlipLocked = Rgba(255, 190, 35, 1), ColorTurret = Rgba(40, 180, 55, 0.42), ColorCrosshair = Rgba(50, 200, 65, 0.42);
    private static readonly Color ColorTrackZone = Rgba(20, 60, 30, 0.14), ColorAcmZone = Rgba(60, 255, 80, 0.1);

    private readonly MatrixTransform _sweepTurn = new();
    private readonly TranslateTransform _trkTranslation = new();
    private RadarWorldLockBox? _lockBox;

    protected override ScopeCanvas Canvas => View.RadarContactCanvas;
    protected override Control ToggleRoot => View.Root;
    protected override bool IsDisplayVisible => View.Body.IsVisible;

    private GroundAARadar_ViewBinding View => (GroundAARadar_ViewBinding)RootUI.ViewResource;
    private float Heading => (Radar as GroundAARadarSystem)?.TurretWorldHeading ?? 0;
    private Point Centre => Canvas.Centre;
    private double Radius => Canvas.Diameter / 2 - 2;

    /// <summary>Position of a contact on the scope. Contacts beyond its range are clamped to the rim.</summary>
    public Point ToScope(RadarContact contact) => Centre + GetDirection(contact.worldAzimuth) * Radius * Math.Clamp(contact.distance / Radar!.DisplayRange, 0, 1);

    public override void AddListeners()
    {
        base.AddListeners();
        (View.RadarStaticCanvas.Painter, View.RadarSweepCanvas.Painter) = (PaintGrid, PaintSweep);
        (View.RadarSweepCanvas.RenderTransform, View.TRKOverlay.RenderTransform) = (_sweepTurn, _trkTranslation);
        _lockBox = new RadarWorldLockBox((Panel)View.root, Blip, LockBoxSize, "gr-world-lock-label");
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        View.RadarStaticCanvas.Painter = View.RadarSweepCanvas.Painter = null;
        View.RadarSweepCanvas.RenderTransform = View.TRKOverlay.RenderTransform = null;
        _lockBox!.Dispose();
        _lockBox = null;
    }

    public void LateUpdate(float dt) => _lockBox!.TrackLockedTarget(Radar, CamManager.Instance.GetGameCamera());

    protected override BaseRadarSystem? ResolveRadar() => ((GroundAARadarOverlayCtrl)RootUI).RadarSystem;

    protected override void OnActiveUpdate(float dt)
    {
        BaseRadarSystem radar = Radar!;
        ShowLockFigures(radar.WorkMode == ERadarWorkMode.TRK ? radar.LockedTarget : null);

        // Mirror the sweep when the scan reverses, so that its glow trails the line in both directions.
        View.RadarSweepCanvas.IsVisible = radar.SignalMode != ERadarSignalMode.IRST;
        _sweepTurn.Matrix = Matrix.CreateScale(radar.ScanDirection < 0 ? -1 : 1, 1) * Matrix.CreateRotation(double.DegreesToRadians(Heading + radar.ScanAzimuth));
    }

    protected override void OnGenerateVisualContent(DrawingContext context)
    {
        if (Radar is not { } radar)
            return;

        if (radar is GroundAARadarSystem { AAData: var data })
            PaintSectors(context, radar, data);
        DrawRay(context, Stroke(ColorTurret, 0.75), Centre, Heading, 0, Radius);
        for (int i = 0; i < radar.Contacts.Count; i++)
            PaintContact(context, radar, radar.Contacts[i]);
    }

    private void ShowLockFigures(RadarContact? locked)
    {
        Control box = View.TRKOverlay;
        View.ShowLockFigures(locked);
        if (locked is null)
            return;

        // Place the target's figures beside the square around it, but always inside the scope.
        Point corner = ToScope(locked) + new Way(16, -8);
        _trkTranslation.X = Math.Max(Math.Min(corner.X, Canvas.Bounds.Width - box.Width), 0);
        _trkTranslation.Y = Math.Max(Math.Min(corner.Y, Canvas.Bounds.Height - box.Bounds.Height), 0);
    }

    private void PaintGrid(DrawingContext context)
    {
        IPen spoke = Stroke(ColorBearing, 0.5), minor = Stroke(ColorMinorTick, 0.65), major = Stroke(ColorGridOuter, 1.1), cross = Stroke(ColorCrosshair, 0.5);
        for (int bearing = 0; bearing < 360; bearing += 30)
            DrawRay(context, spoke, Centre, bearing, 0, Radius);
        for (int quarter = 1; quarter < 4; quarter++)
            DrawCircle(context, null, Stroke(ColorGrid, 0.55), Centre, Radius * quarter / 4);
        DrawCircle(context, null, Stroke(ColorGridOuter, 1.25), Centre, Radius);
        for (int bearing = 0; bearing < 360; bearing += 5)
            DrawRay(context, bearing % 30 == 0 ? major : minor, Centre, bearing, Radius - (bearing % 30 == 0 ? 5 : 2.5), Radius);
        DrawRay(context, cross, Centre, 0, -6, 6);
        DrawRay(context, cross, Centre, 90, -6, 6);
    }

    private void PaintSweep(DrawingContext context)
    {
        foreach ((double span, double alpha) in (ReadOnlySpan<(double, double)>)[(16, 0.025), (8, 0.045), (3.5, 0.08)])
            DrawWedge(context, Fill(Core(alpha)), null, Centre, Radius, -span, 0);
        for (int ray = 0; ray < 4; ray++)
        {
            DrawRay(context, Stroke(Core(0.1), 0.55), Centre, double.Lerp(-14, -8, ray / 3.0), 0, Radius);
            DrawRay(context, Stroke(Core(0.22), 0.7), Centre, double.Lerp(-6, -1, ray / 3.0), 0, Radius);
        }

        DrawRay(context, Stroke(ColorSweepGlow, 5), Centre, 0, 0, Radius);
        DrawRay(context, Stroke(ColorSweepCore, 1.35), Centre, 0, 0, Radius);
        DrawCircle(context, Fill(ColorSweepCore), null, Centre, 2);

        static Color Core(double alpha) => Rgba(ColorSweepCore.R, ColorSweepCore.G, ColorSweepCore.B, alpha);
    }

    private void PaintSectors(DrawingContext context, BaseRadarSystem radar, GroundAARadarData data)
    {
        float heading = Heading;
        if (!data.isFullRotation)
            DrawWedge(context, Fill(ColorTrackZone), null, Centre, Radius, heading - data.searchAzimuthHalfAngle, heading + data.searchAzimuthHalfAngle);
        if (radar.WorkMode != ERadarWorkMode.ACM || data.acmScanHalfAngle <= 0)
            return;

        double reach = Radius * Math.Clamp(data.acmMaxRange / radar.DisplayRange, 0, 1);
        DrawWedge(context, Fill(ColorAcmZone), null, Centre, reach, heading - data.acmScanHalfAngle, heading + data.acmScanHalfAngle);
        DrawArc(context, Stroke(ColorGridOuter, 1), Centre, reach, heading - data.acmScanHalfAngle, heading + data.acmScanHalfAngle);
    }

    /// <summary>Confirmed contacts are dots. Any other echo is a stroke across its bearing, longer and thicker the stronger it is.</summary>
    private void PaintContact(DrawingContext context, BaseRadarSystem radar, RadarContact contact)
    {
        bool isConfirmed = contact.isTracked || contact.isPDT || contact.isTWSTracked;
        double signal = Math.Clamp(contact.signalStrength, 0, 1);
        double opacity = ContactTimeFade(contact, radar.ContactPersistence) * Math.Max(0.35 + 0.65 * signal, isConfirmed ? 0.75 : 0);
        if (opacity <= 0)
            return;

        Point position = ToScope(contact);
        Color color = MultiplyAlpha(contact.isTracked ? ColorBlipLocked : BlipColor(contact), opacity);
        if (!isConfirmed)
        {
            double reach = 2 + 3 * signal;
            DrawRay(context, Stroke(MultiplyAlpha(color, 0.2), 3), position, contact.worldAzimuth + 90, -reach, reach);
            DrawRay(context, Stroke(color, 0.75 + 0.65 * signal), position, contact.worldAzimuth + 90, -reach, reach);
            return;
        }

        DrawCircle(context, Fill(MultiplyAlpha(color, 0.22)), null, position, HaloRadius);
        DrawCircle(context, Fill(color), null, position, ConfirmedBlipRadius);
        if (!contact.isTracked)
            DrawTargetBrackets(context, position, BracketHalf, BracketArm, color, 1);
        else if (!(radar.IsLockDegraded && IsBlinkOff))
            context.DrawRectangle(Stroke(ColorBlipLocked, 1.5), new Rect(position, position).Inflate(LockedBoxHalf));
        if (radar.WorkMode == ERadarWorkMode.TWS && contact.isTWSTracked)
            DrawRay(context, Stroke(color, 1), position, contact.worldAzimuth, 0, Math.Clamp(contact.radialSpeed * 0.08, -16, 16));
    }
}
