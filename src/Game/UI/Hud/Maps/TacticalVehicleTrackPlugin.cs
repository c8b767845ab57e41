using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using GameColor = Vantrel.Engine.Color;

namespace Vantrel.Core;

/// <summary>Units on the tactical map, with lines to the destinations that the player has ordered.</summary>
public sealed class TacticalVehicleTrackPlugin : MinimapPlugin
{
    /// <summary>In metres.</summary>
    private const float ArrivalDistance = 30, IconWorldSize = 45, ProbeHeight = 2000;

    /// <summary>
    /// Limits for the size of an icon, which grows with the zoom. Smaller icons are hard to click; larger ones only cover the map.
    /// </summary>
    private const double MinIconSize = 24, MaxIconSize = 40;
    private const string SelectedClass = "tm-unit--selected";

    private readonly Dictionary<BaseInitSystem, UnitIcon> _icons = [];
    private readonly Dictionary<BaseInitSystem, Vector3> _commands = [];
    private OrderLines _pathCanvas = null!;
    private BaseInitSystem? _selected;

    /// <summary>Raised with the selected unit, or null when nothing is selected.</summary>
    public event Action<BaseInitSystem?>? OnSelectionChanged;

    /// <summary>Destinations of the units that the player has sent somewhere on this map and that are still on the way.</summary>
    public IReadOnlyDictionary<BaseInitSystem, Vector3> Commands => _commands;

    /// <summary>
    /// Orders are given offline only: online the server decides, and a replay cannot
    /// be changed. Friendly units can still be selected in both, to see their details.
    /// </summary>
    public static bool MayOrder => GameDataManager.OfflineMode.Get() && !GameModeManager.Instance.IsReplayPlaybackMode();

    /// <summary>Whether the player may select this unit.</summary>
    public static bool IsFriend(BaseInitSystem? unit) => unit is (VehicleInitSystem or FPS.ArmyInitSystem) and { IsAlive: true } && unit.OwnerTeam == GameDataManager.PlayerTeam && !unit.IsLocalPlayer();

    public override void Start()
    {
        _pathCanvas = new OrderLines(this) { IsHitTestVisible = false, [FractionPanel.WProperty] = 1.0, [FractionPanel.HProperty] = 1.0 };
        Host.Overlay.Children.Add(_pathCanvas);
        Host.GetPlugin<TacticalPanZoomPlugin>()?.OnMapClicked += OnMapClicked;
    }

    public override void Pause() => Deselect();

    public override void Resume() => Tick(0);

    public override void Tick(float deltaTime)
    {
        if (Host.WorldBounds.Width <= 0)
            return;

        foreach (Identity identity in Identity.GlobalTeamList)
        {
            if (identity.baseInitSystem is { IsAlive: true } unit && !_icons.ContainsKey(unit))
                Register(unit);
        }

        double size = Math.Round(Math.Clamp(IconWorldSize / Host.WorldBounds.Width * Host.Overlay.Bounds.Width, MinIconSize, MaxIconSize));
        foreach ((BaseInitSystem unit, UnitIcon mark) in _icons)
        {
            // Replace the icon if the unit's role has changed: the player may have switched units, or a commander the side.
            if (unit.IsAlive && mark.Role == RoleOf(unit))
                Show(unit, mark, size);
            else
                Unregister(unit);
        }

        foreach ((BaseInitSystem unit, Vector3 goal) in _commands)
        {
            _pathCanvas.InvalidateVisual();
            if (Vector3.Distance(unit.GetPosition() with { Y = goal.Y }, goal) < ArrivalDistance || !IsSentTo(unit, goal))
                ClearCommand(unit);
        }
    }

    public override void Stop()
    {
        Host.GetPlugin<TacticalPanZoomPlugin>()?.OnMapClicked -= OnMapClicked;
        OnSelectionChanged = null;
        foreach (BaseInitSystem unit in _icons.Keys)
            Unregister(unit);
        Host.Overlay.Children.Remove(_pathCanvas);
    }

    /// <summary>Selects a unit, or deselects it if it is selected.</summary>
    public void SelectVehicle(BaseInitSystem? unit)
    {
        if (unit is null || !_icons.TryGetValue(unit, out UnitIcon mark))
            return;

        bool wasSelected = unit == _selected;
        Deselect();
        if (wasSelected)
            return;

        _selected = unit;
        mark.Icon.Classes.Add(SelectedClass);
        OnSelectionChanged?.Invoke(unit);
    }

    public void Deselect()
    {
        if (_selected is null)
            return;

        _icons[_selected].Icon.Classes.Remove(SelectedClass);
        _selected = null;
        OnSelectionChanged?.Invoke(null);
    }

    /// <summary>Removes the line of the unit's order, but not the order itself.</summary>
    public void ClearCommand(BaseInitSystem unit)
    {
        if (_commands.Remove(unit))
            _pathCanvas.InvalidateVisual();
    }

    /// <summary>Style class of the unit's icon.</summary>
    private static string RoleOf(BaseInitSystem unit) =>
        unit.IsLocalPlayer() ? "tm-unit-player" : unit.OwnerTeam == GameDataManager.PlayerTeam ? "tm-unit-friend" : "tm-unit-enemy";

    /// <summary>Whether the unit still carries out this order.</summary>
    private static bool IsSentTo(BaseInitSystem unit, Vector3 goal) =>
        unit.TryGetCommanderTask(out CommanderTask? order) && order.CommanderTaskType.Get() == ECommanderTaskType.Attack && order.Destination.Get() == goal;

    private void Register(BaseInitSystem unit)
    {
        Control icon = Host.GetTemplate("tpl-unit-icon")!.CloneInto(Host.Overlay);
        string role = RoleOf(unit);
        icon.Classes.Add(role);
        icon.Part<TextBlock>("unit-label").Text = unit.VehicleInfo?.GetDisplayName();

        var heading = new RotateTransform();
        Control glyph = icon.Part<Control>("unit-icon");
        glyph.Classes.Add(unit.VehicleInfo?.type == VehicleInfo.Type.Aviation ? "tm-unit-icon-aero" : "tm-unit-icon-ground");
        glyph.RenderTransform = heading;

        icon.IsHitTestVisible = IsFriend(unit);
        icon.PointerPressed += (_, press) => OnVehiclePressed(unit, press);
        _icons.Add(unit, new UnitIcon(icon, heading, role));
    }

    private void Unregister(BaseInitSystem unit)
    {
        if (unit == _selected)
            Deselect();
        ClearCommand(unit);
        Host.Overlay.Children.Remove(_icons[unit].Icon);
        _icons.Remove(unit);
    }

    private void Show(BaseInitSystem unit, UnitIcon mark, double size)
    {
        mark.Icon.IsVisible = unit.OwnerTeam == GameDataManager.PlayerTeam || unit.GetIdentity()?.IsHidden() == false;
        if (!mark.Icon.IsVisible)
            return;

        mark.Icon.Width = mark.Icon.Height = size;
        Host.PlaceUnit(mark.Icon, unit);
        Vector3 forward = unit.GetBotPoint()?.Forward ?? Vector3.UnitZ;
        mark.Heading.Angle = MathF.Round(MathF.Atan2(forward.X, forward.Z) * Turn.ToDegrees);
    }

    /// <summary>Handles the press, so that it neither drags the map nor counts as a click on it.</summary>
    private void OnVehiclePressed(BaseInitSystem unit, PointerPressedEventArgs press)
    {
        press.Handled = true;
        SelectVehicle(unit);
    }

    private void OnMapClicked(Vector3 point)
    {
        if (_selected is { IsAlive: true } unit && MayOrder)
        {
            // Find the ground's height, which the map does not know.
            if (Physics.Raycast(point + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit ground, 2 * ProbeHeight, 1 << SceneLayers.TerrainLayer))
                point = ground.Point;
            GroundSquadManager.Instance.RemoveMember(unit);
            unit.SetCommanderTask(ECommanderTaskType.Attack, point, null);
            _commands[unit] = point;
        }

        Deselect();
    }

    private readonly record struct UnitIcon(Control Icon, RotateTransform Heading, string Role);

    /// <summary>Draws a line from each unit with a destination to a cross there.</summary>
    private sealed class OrderLines(TacticalVehicleTrackPlugin units) : Control
    {
        private const double MarkerSize = 6;

        private static readonly IPen PathPen = PenOf(new GameColor(0.4f, 0.6f, 1, 0.7f)), MarkerPen = PenOf(new GameColor(1, 0.3f, 0.3f, 0.8f));

        public override void Render(DrawingContext context)
        {
            foreach ((BaseInitSystem unit, Vector3 goal) in units._commands)
            {
                if (!unit.IsAlive)
                    continue;

                Point cross = ToLocal(goal), down = new(MarkerSize, MarkerSize), up = new(MarkerSize, -MarkerSize);
                context.DrawLine(PathPen, ToLocal(unit.GetPosition()), cross);
                context.DrawLine(MarkerPen, cross - down, cross + down);
                context.DrawLine(MarkerPen, cross - up, cross + up);
            }
        }

        private static ImmutablePen PenOf(GameColor color) => new(HudColors.Brush(color), thickness: 3, lineCap: PenLineCap.Round);

        private Point ToLocal(Vector3 point)
        {
            RectF world = units.Host.WorldBounds;
            return new Point((point.X - world.X) / world.Width * Bounds.Width, (1 - (point.Z - world.Y) / world.Height) * Bounds.Height);
        }
    }
}
