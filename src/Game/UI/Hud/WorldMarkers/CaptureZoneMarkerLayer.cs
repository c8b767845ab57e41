using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Markers over the capture zones in the world. Out of view, they are clamped to the screen's edge, or hidden at the upper one.</summary>
public sealed class CaptureZoneMarkerLayer
{
    /// <summary>Height of a marker above its zone's centre, in metres.</summary>
    private const float MarkerHeightOffset = 15;

    /// <summary>Distance of clamped markers from the screen's edge, in pixels.</summary>
    private const float EdgeGap = 80;

    /// <summary>
    /// The HUD at the bottom, which markers avoid, in units of the interface: a bar, and a panel in either corner. Towards the panels, the
    /// markers' lower limit rises with this slope.
    /// </summary>
    private const float BarHeight = 155, CornerHeight = 400, CornerWidth = 350, CornerSlope = 3;

    /// <summary>In units of the interface. Markers fade between these distances from the screen's centre, where the player aims.</summary>
    private const float FadeFrom = 220, FadeTo = 110;
    private const float FaintOpacity = 0.2f;

    /// <summary>The nearest marker stays readable beside the aim; one behind another marker almost disappears.</summary>
    private const float ForemostOpacity = 0.85f, CoveredOpacity = 0.12f;

    /// <summary>In units of the interface. A marker fades between these distances from a marker that is nearer to the camera.</summary>
    private const float CoverFrom = 56, CoverTo = 36;

    /// <summary>
    /// In units of the interface. A marker also fades between these distances from
    /// a panel or button. Over the minimap, it would look like part of the map.
    /// </summary>
    private const float PanelFrom = 24, PanelTo = 4;

    /// <summary>Speed at which a marker at the screen's side steps out from behind panels, in units a second.</summary>
    private const float SidestepSpeed = 1200;

    /// <summary>Class of items whose zone name does not fit inside the ring.</summary>
    private const string LongNameClass = "cz-long-name";

    private readonly List<Marker> _markers = [], _byDistance = [];
    private readonly List<Rect> _panels = [];
    private Panel? _layer;

    /// <summary>Whether the current view shows zone markers. They are hidden under the battle's result.</summary>
    public static bool ShouldShow => !GameModeManager.Instance.IsBattleResulted && HudVisibilityPolicy.ShowZoneMarkers(GameModeManager.Instance.HudContext.Get());

    public IReadOnlyList<Marker> Markers => _markers;

    /// <summary>Writes a zone's state to its ring.</summary>
    public static void PaintZoneRadial(RadialProgress? ring, CaptureZoneInfo zone, TeamManager.Team localTeam, IImmutableBrush trackColor)
    {
        if (ring is null)
            return;

        bool isOurs = zone.capturingTeam == localTeam;
        ring.Progress = zone.currentCaptureProgress;
        ring.FillColor = zone.capturingTeam == TeamManager.Team.none ? trackColor : isOurs ? HudColors.Friend : HudColors.Enemy;
        ring.Holder = !zone.IsComplete() || zone.capturingTeam == TeamManager.Team.none ? EZoneHolder.Nobody : isOurs ? EZoneHolder.Friend : EZoneHolder.Enemy;
    }

    /// <summary>Writes a zone's name to a copy of the template for zones.</summary>
    public static void NameZone(Control item, CaptureZoneInfo zone)
    {
        TextBlock? label = item.GetLogicalDescendants().OfType<TextBlock>().FirstOrDefault();
        label?.Text = zone.zoneName;
        item.Classes.Set(LongNameClass, zone.zoneName.Length > 1);
    }

    /// <summary>Builds markers for all current zones.</summary>
    /// <param name="layer">Parent of the markers.</param>
    /// <param name="template">Template with a ring and a label.</param>
    /// <param name="trackColor">Colour of the rings' tracks.</param>
    /// <param name="onZoneClicked">Called with the zone's ID. Null if markers cannot be clicked.</param>
    public void Build(Panel layer, TemplateSlot template, IImmutableBrush trackColor, Action<long>? onZoneClicked)
    {
        Clear();
        _layer = layer;
        layer.Classes.Add(PieMenu.HiddenByPieMenuClass);
        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
        {
            var marker = new Marker(zone);
            marker.Build(layer, EWorldUIAnchor.Center, template);
            NameZone((Control)marker.Holder.Children[0], zone);
            marker.Radial?.TrackColor = trackColor;
            if (onZoneClicked is not null)
                marker.Holder.Tapped += (_, _) => onZoneClicked(marker.ZoneId);
            _markers.Add(marker);
            _byDistance.Add(marker);
        }
    }

    /// <summary>Call this once a frame, after all objects have moved.</summary>
    /// <param name="isFighting">Keep the markers off the HUD, and let them fade near the aim.</param>
    public void UpdatePositions(bool isFighting)
    {
        if (!WorldUIProjector.TryBegin(_layer, out WorldUIProjector projector))
            return;

        Vector2 lowerRight = projector.ToPanel(new Vector2(projector.ScreenWidth, 0));
        foreach (Marker marker in _markers)
            marker.Distance = Vector3.Distance(projector.CameraPosition, marker.Zone.point);
        _byDistance.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));

        _panels.Clear();
        HudObstacle.Collect(_layer!, _panels);
        bool isForemost = true;
        for (int i = 0; i < _byDistance.Count; i++)
        {
            Marker marker = _byDistance[i];
            projector.ProjectClamped(marker.Zone.point + new Vector3(0, MarkerHeightOffset, 0), EdgeGap, out Vector2 screenPosition, out EIconPosition position);
            if (isFighting)
            {
                screenPosition = ClampAboveHud(screenPosition, lowerRight);
                float wanted = position is EIconPosition.Left or EIconPosition.Right ? GetSidestep(screenPosition, position) : 0;
                float maxStep = SidestepSpeed * GameTime.RealDelta;
                marker.Sidestep += Math.Clamp(wanted - marker.Sidestep, -maxStep, maxStep);
                screenPosition.X += marker.Sidestep;
            }

            marker.Position = screenPosition;
            marker.Holder.ZIndex = -i;
            float uncovered = MathF.Min(GetOverlapFade(i), GetPanelFade(screenPosition));
            marker.SetOpacity(isFighting ? MathF.Min(GetAimFade(Vector2.Distance(screenPosition, lowerRight / 2), isForemost), uncovered) : 1);
            isForemost &= position != EIconPosition.Center;

            // Show no markers at the upper edge, where the score and the compass are.
            if (position == EIconPosition.Top)
                marker.Hide();
            else
                marker.Place(screenPosition);
        }
    }

    public void HideAll() => _markers.ForEach(static marker => marker.Hide());

    public void Clear()
    {
        _markers.ForEach(static marker => marker.Destroy());
        _markers.Clear();
        _byDistance.Clear();
        _layer = null;
    }

    public void RefreshStatus(TeamManager.Team localTeam, IImmutableBrush trackColor)
    {
        foreach (Marker marker in _markers)
            PaintZoneRadial(marker.Radial, marker.Zone, localTeam, trackColor);
    }

    public void SetInteractable(bool isInteractable) => _markers.ForEach(marker => marker.SetInteractable(isInteractable));

    /// <summary>Adds a class to one zone's marker, and removes it from all others.</summary>
    public void SetSelected(long zoneId, string className) => _markers.ForEach(marker => marker.Holder.Classes.Set(className, marker.ZoneId == zoneId));

    private static Vector2 ClampAboveHud(Vector2 position, Vector2 lowerRight)
    {
        float pastCorner = MathF.Min(position.X, lowerRight.X - position.X) - CornerWidth;
        float taken = Math.Clamp(CornerHeight - pastCorner * CornerSlope, BarHeight, CornerHeight);
        return position with { Y = MathF.Min(position.Y, lowerRight.Y - taken) };
    }

    /// <summary>Opacity of a marker near the aim. The foremost one stays readable, and fades only right at the aim.</summary>
    private static float GetAimFade(float fromMiddle, bool isForemost) => MathF.Max(
        float.Lerp(FaintOpacity, 1, InverseLerp(fromMiddle, FadeTo, FadeFrom)), isForemost ? ForemostOpacity * InverseLerp(fromMiddle, 0, CoverFrom) : 0);

    private static float InverseLerp(float value, float from, float to) => Math.Clamp((value - from) / (to - from), 0, 1);

    private float GetOverlapFade(int index)
    {
        float nearest = float.MaxValue;
        for (int i = 0; i < index; i++)
        {
            if (_byDistance[i].Shown)
                nearest = MathF.Min(nearest, Vector2.Distance(_byDistance[i].Position, _byDistance[index].Position));
        }

        return float.Lerp(CoveredOpacity, 1, InverseLerp(nearest, CoverTo, CoverFrom));
    }

    /// <summary>Offset from the marker's position at the screen's side to the first free one towards the centre.</summary>
    private float GetSidestep(Vector2 position, EIconPosition side)
    {
        double x = position.X;
        for (int i = 0; i < _panels.Count; i++)
        {
            Rect panel = _panels[i].Inflate(PanelFrom);
            if (x <= panel.Left || x >= panel.Right || position.Y <= panel.Top || position.Y >= panel.Bottom)
                continue;

            // The new position may lie on a panel that was clear before: start again.
            (x, i) = (side == EIconPosition.Left ? panel.Right : panel.Left, -1);
        }

        return (float)x - position.X;
    }

    private float GetPanelFade(Vector2 position)
    {
        float nearest = float.MaxValue;
        foreach (Rect panel in _panels)
        {
            Vector2 min = new((float)panel.X, (float)panel.Y), max = new((float)panel.Right, (float)panel.Bottom);
            nearest = MathF.Min(nearest, Vector2.Distance(position, Vector2.Clamp(position, min, max)));
        }

        return float.Lerp(CoveredOpacity, 1, InverseLerp(nearest, PanelTo, PanelFrom));
    }

    public sealed class Marker(CaptureZoneInfo zone) : WorldUIItem
    {
        public CaptureZoneInfo Zone { get; } = zone;
        public long ZoneId => Zone.GetIndex();
        public RadialProgress? Radial { get; private set; }

        /// <summary>Distance from the camera and position in the layer, both in this frame.</summary>
        public float Distance { get; set; }
        public Vector2 Position { get; set; }

        /// <summary>Offset to the right of the marker's own position.</summary>
        public float Sidestep { get; set; }

        protected override void OnBuilt()
        {
            Radial = Holder.GetLogicalDescendants().OfType<RadialProgress>().FirstOrDefault();
            HudObstacle.SetIsOn(Holder, true);
        }
    }
}
