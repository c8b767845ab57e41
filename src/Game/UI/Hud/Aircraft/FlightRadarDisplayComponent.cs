/*
 * Paints the square scope of an aircraft's radar, and keeps the marks of its locked target up to
 * date outside the scope. OnGenerateVisualContent draws nothing without an active radar, hands
 * over to PaintCone in ACM mode, and otherwise paints the grid, the contacts and finally the
 * squares around chosen targets, so that these lie on top. The contacts and squares get their
 * places from ToScope, and the beam shares its AzimuthToX; both need a radar to be present.
 * LateUpdate works apart from the painting and uses the lock box, which exists only between
 * AddListeners and RemoveListeners.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using static Vantrel.Core.RadarPainter;
using Color = Avalonia.Media.Color;
using Way = Avalonia.Vector;

namespace Vantrel.Core;

/// <summary>B-scope of an aircraft: azimuth across, range up. In close combat it shows the cone ahead instead.</summary>
public sealed class FlightRadarDisplayComponent : FlightRadarComponent, ILateUpdatable
{
    private const float TrkBlinkInterval = 0.4f, LockBoxSize = 46;
    private const double BlipRadius = 3, DashLength = 4, GapLength = 3, LockedBoxHalf = 15, DesignatedBoxHalf = 12;
    private const int TrailLines = 6;

    private static readonly Color ColorGrid = Rgba(30, 70, 40, 0.25), ColorScanline = Rgba(60, 200, 80, 0.7);

    private RadarWorldLockBox? _lockBox;

    protected override ScopeCanvas Canvas => View.RadarCanvas;
    protected override Control ToggleRoot => View.RadarContainer;

    private double Width => Canvas.Bounds.Width;
    private double Height => Canvas.Bounds.Height;

    /// <summary>Position of a contact on the square scope. Contacts beyond its edges are clamped to them.</summary>
    public Point ToScope(RadarContact contact) => new(AzimuthToX(contact.azimuth), Height * (1 - Math.Clamp(contact.distance / Radar!.DisplayRange, 0, 1)));

    public override void AddListeners()
    {
        base.AddListeners();
        _lockBox = new RadarWorldLockBox((Panel)View.root, Blip, LockBoxSize, "rd-world-lock-label");
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _lockBox!.Dispose();
        _lockBox = null;
    }

    public void LateUpdate(float dt)
    {
        // Called even without a radar, so the lock box is also told when there is nothing left to
        // track.
        _lockBox!.TrackLockedTarget(Radar, CamManager.Instance.GetGameCamera());

        // The figures of the locked target stand beside the scope, and must also disappear when the radar is switched off.
        View.ShowLockFigures(Radar is { WorkMode: ERadarWorkMode.TRK } radar ? radar.LockedTarget : null);
    }

    protected override void OnActiveUpdate(float dt) => View.ACMOverlay.IsVisible = Radar!.WorkMode == ERadarWorkMode.ACM;

    protected override void OnGenerateVisualContent(DrawingContext context)
    {
        if (Radar is not { IsActive: true } radar)
            return;
        if (radar.WorkMode == ERadarWorkMode.ACM)
        {
            PaintCone(context, radar);
            return;
        }

        PaintGrid(context, radar);
        for (int i = 0; i < radar.Contacts.Count; i++)
            PaintContact(context, radar, radar.Contacts[i]);

        // A degraded lock blinks. The triangle wave has a period of 0.8 s and is above 0.5 for
        // half of it, so the square is hidden for 0.4 s and shown for 0.4 s. A firm lock is drawn
        // steadily.
        if (radar is { WorkMode: ERadarWorkMode.TRK, LockedTarget: { } locked } && !(radar.IsLockDegraded && Blink(TrkBlinkInterval) > 0.5f))
            DrawSquare(ClampToScope(ToScope(locked)), LockedBoxHalf, Stroke(Blip, 2));
        if (radar is { WorkMode: ERadarWorkMode.TWS, PDT: { } chosen })
            DrawSquare(ToScope(chosen), DesignatedBoxHalf, Stroke(Warning, 1.5));

        // Starts from an empty rectangle and grows it by half on each side, so a half of 15 gives
        // a square 30 wide.
        void DrawSquare(Point centre, double half, IPen pen) => context.DrawRectangle(pen, new Rect(centre, centre).Inflate(half));
        // Keeps the whole square inside the scope, not just its centre. The lower limit is applied
        // last, so a canvas narrower than the square gives 15, where Math.Clamp would throw
        // because its limits are crossed.
        Point ClampToScope(Point position) => new(Math.Max(Math.Min(position.X, Width - LockedBoxHalf), LockedBoxHalf), Math.Max(Math.Min(position.Y, Height - LockedBoxHalf), LockedBoxHalf));
    }

    /// <summary>
    /// Maps the searched sector to the full width. With a half angle of 60, an azimuth of -60 gives
    /// 0, 0 gives the middle and 30 gives 90/120, or three quarters of the width. A half angle of
    /// zero gives the left edge and avoids the division.
    /// </summary>
    private double AzimuthToX(float azimuth) => Radar!.SearchAzimuthHalfAngle is > 0 and var half ? Width * Math.Clamp((half + azimuth) / (2 * half), 0, 1) : 0;

    private void PaintGrid(DrawingContext context, BaseRadarSystem radar)
    {
        IPen grid = Stroke(ColorGrid, 0.5);
        for (int quarter = 1; quarter < 4; quarter++)
        {
            DrawDashedLine(context, grid, new Point(0, Height * quarter / 4), new Point(Width, Height * quarter / 4), DashLength, GapLength);
            DrawDashedLine(context, grid, new Point(Width * quarter / 4, 0), new Point(Width * quarter / 4, Height), DashLength, GapLength);
        }

        double beam = AzimuthToX(radar.ScanAzimuth);
        for (int i = 0; i < TrailLines; i++)
        {
            double behind = (double)i / TrailLines;
            // The trail lies on the side the beam comes from, as the offset is multiplied by
            // ScanDirection. Its lines fade from an alpha of 0.3 at the beam to 0.05 at the last
            // one, which lies 5/6 of 8% of the width behind. Near an edge they pile up on it.
            DrawUpright(Math.Clamp(beam - behind * radar.ScanDirection * Width * 0.08, 0, Width), Stroke(Rgba(ColorScanline.R, ColorScanline.G, ColorScanline.B, (1 - behind) * 0.3), 1));
        }

        // Drawn after the trail, whose first line has the same position and would otherwise lie
        // over the beam.
        DrawUpright(beam, Stroke(ColorScanline, 3));

        void DrawUpright(double x, IPen pen) => context.DrawLine(pen, new Point(x, 0), new Point(x, Height));
    }

    private void PaintContact(DrawingContext context, BaseRadarSystem radar, RadarContact contact)
    {
        // Range zero is at the bottom edge: a contact at a quarter of DisplayRange gets a y of
        // 0.75 times the height.
        Point position = ToScope(contact);
        Color color = MultiplyAlpha(BlipColor(contact), ContactTimeFade(contact, radar.ContactPersistence));
        DrawCircle(context, Fill(color), null, position, BlipRadius);
        if (contact.isTracked || contact.isPDT)
            DrawTargetBrackets(context, position, 10, 5, color, 1.5);
        // Length shows the radial speed: 100 gives a line of 10 upwards, -100 one of 10 downwards,
        // and beyond 200 either way it stays at 20.
        if (radar.WorkMode == ERadarWorkMode.TWS && contact.isTWSTracked)
            context.DrawLine(Stroke(color, 1), position, position - new Way(0, Math.Clamp(contact.radialSpeed * 0.1, -20, 20)));
    }

    private void PaintCone(DrawingContext context, BaseRadarSystem radar)
    {
        Point centre = Canvas.Centre;
        double radius = 0.7 * Canvas.Diameter / 2, half = radar.AcmScanHalfAngle;
        // The beam is a chord of the circle, with reach as half its length by Pythagoras. With a
        // half angle of 10 and a scan azimuth of 5, it stands half a radius to the right and
        // reaches 0.87 radius up and down. Without a half angle it stays in the centre.
        double beam = half > 0 ? radius * Math.Clamp(radar.ScanAzimuth / half, -1, 1) : 0, reach = Math.Sqrt(Math.Max(0, radius * radius - beam * beam));
        DrawDashedCircle(context, Stroke(ColorGrid, 1), centre, radius, 36);
        context.DrawLine(Stroke(ColorScanline, 2), centre + new Way(beam, -reach), centre + new Way(beam, reach));
        DrawCircle(context, Fill(ColorScanline), null, centre, 2);

        // The test of half also keeps the divisor below from being zero for a contact dead ahead.
        for (int i = 0; i < radar.Contacts.Count && half > 0; i++)
        {
            RadarContact contact = radar.Contacts[i];
            var off = new Way(contact.azimuth, -contact.elevation);
            // Inside the cone, the distance from the centre is proportional to the angle; outside
            // it, the contact is pulled back onto the circle. With a half angle of 10, an offset
            // of (3, 4) has length 5 and lands at half the radius, while (15, 20) lands on the
            // rim. Elevation is negated because y grows downwards.
            DrawCircle(context, Fill(MultiplyAlpha(Blip, ContactTimeFade(contact, radar.ContactPersistence))), null, centre + off * (radius / Math.Max(off.Length, half)), BlipRadius);
        }
    }
}
