using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>
/// Pan and zoom of a map, by drag, wheel and pinch. Resizes the layers instead of scaling them, so lines and text stay sharp. Needs
/// the elements of the shared template "ZoomableMap".
/// </summary>
public sealed class TacticalPanZoomPlugin : MinimapPlugin
{
    public const float MinZoom = 1;

    private const float FallbackMaxZoom = 4;

    /// <summary>Extent of the closest view of a large map, in metres.</summary>
    private const float MinVisibleWorldSize = 150;

    /// <summary>Change of the zoom for each line that the wheel would scroll, and number of these lines for each notch.</summary>
    private const float WheelZoomStep = 0.15f, LinesPerNotch = 3;
    private const double DragThreshold = 5, PinchMinDistance = 10, LabelOverhang = 10;

    private Control _mapArea = null!;
    private Control[] _layers = [];
    private Panel? _colLabels, _rowLabels;
    private Point _pan;

    /// <summary>The pointer that drags the map, and the second one of a pinch. Positions are relative to the map's area.</summary>
    private IPointer? _dragPointer, _pinchPointer;
    private Point _dragStart, _dragPointerPos, _pinchPointerPos, _panStart;
    private bool _didDrag;
    private double _pinchStartDist;
    private float _pinchStartZoom;

    public float MaxZoom { get; private set; } = FallbackMaxZoom;
    public float Zoom { get; private set; } = MinZoom;

    /// <summary>Raised when the wheel or a pinch changes the zoom, not by <see cref="SetZoom"/>.</summary>
    public event Action<float>? OnZoomChanged;

    /// <summary>Raised for a press without a drag, with the point of the world at height 0.</summary>
    public event Action<Vector3>? OnMapClicked;

    private Size Area => _mapArea.Bounds.Size;
    private bool HasArea => Area is { Width: > 0, Height: > 0 };

    public override void Start()
    {
        _mapArea = Find<Control>("mm-grid-map-area")!;
        _layers = [.. new Control?[] { Host.Overlay, Find<Control>("mm-image"), Find<Control>("mm-grid-lines") }.OfType<Control>()];
        (_colLabels, _rowLabels) = (Find<Panel>("mm-grid-top"), Find<Panel>("mm-grid-left"));
        MaxZoom = MathF.Max(FallbackMaxZoom, MathF.Max(Host.WorldBounds.Width, Host.WorldBounds.Height) / MinVisibleWorldSize);

        _mapArea.SizeChanged += OnGeometryChanged;
        _mapArea.PointerPressed += OnPointerDown;
        _mapArea.PointerMoved += OnPointerMove;
        _mapArea.PointerReleased += OnPointerUp;
        _mapArea.PointerCaptureLost += OnCaptureLost;
        _mapArea.PointerWheelChanged += OnWheel;
        RefreshLayout();
    }

    public override void Stop()
    {
        _mapArea.SizeChanged -= OnGeometryChanged;
        _mapArea.PointerPressed -= OnPointerDown;
        _mapArea.PointerMoved -= OnPointerMove;
        _mapArea.PointerReleased -= OnPointerUp;
        _mapArea.PointerCaptureLost -= OnCaptureLost;
        _mapArea.PointerWheelChanged -= OnWheel;
        (OnZoomChanged, OnMapClicked) = (null, null);
        ResetView();
    }

    /// <summary>Sets the zoom, and moves the map to the player.</summary>
    public void SetZoom(float zoom)
    {
        Zoom = Math.Clamp(zoom, MinZoom, MaxZoom);
        CenterOnPlayer();
    }

    public void CenterOnPlayer()
    {
        if (Host.WorldBounds is { Width: > 0, Height: > 0 } world)
        {
            Vector3 player = MinimapUtil.GetPlayerPosition();
            _pan = new Point(Area.Width * (0.5 - Zoom * (player.X - world.X) / world.Width), Area.Height * (0.5 - Zoom * (1 - (player.Z - world.Y) / world.Height)));
        }

        RefreshLayout();
    }

    /// <summary>Zooms so that the map's point under the pivot stays there, if the map's edges allow it. The pivot is relative to the area.</summary>
    public void ZoomAroundPoint(Point pivot, float newZoom)
    {
        newZoom = Math.Clamp(newZoom, MinZoom, MaxZoom);
        if (MathF.Abs(newZoom - Zoom) < 1e-6f * Zoom)
            return;

        _pan = pivot - (pivot - _pan) / Zoom * newZoom;
        Zoom = newZoom;
        RefreshLayout();
        OnZoomChanged?.Invoke(Zoom);
    }

    public void ResetView()
    {
        (Zoom, _dragPointer, _pinchPointer) = (MinZoom, null, null);
        RefreshLayout();
    }

    /// <summary>Clamps the pan, so that the map always covers its area.</summary>
    public void RefreshLayout()
    {
        Size spare = Area * (Zoom - 1);
        _pan = new Point(Math.Clamp(_pan.X, -spare.Width, 0), Math.Clamp(_pan.Y, -spare.Height, 0));
        foreach (Control layer in _layers)
            layer.Margin = new Thickness(_pan.X, _pan.Y, -spare.Width - _pan.X, -spare.Height - _pan.Y);
        UpdateGridLabels();
    }

    /// <summary>Point of the world that is shown at a position in the map's area.</summary>
    public Vector3 ScreenToWorld(Point localPosition)
    {
        if (!HasArea)
            return Vector3.Zero;

        RectF world = Host.WorldBounds;
        Point onMap = (localPosition - _pan) / Zoom;
        return new Vector3(world.X + (float)(onMap.X / Area.Width) * world.Width, 0, world.Y + (float)(1 - onMap.Y / Area.Height) * world.Height);
    }

    /// <summary>Moves each label to the centre of its column or row, and hides labels that are out of view.</summary>
    private void UpdateGridLabels()
    {
        if (!HasArea)
            return;

        LayOutLabels(_colLabels, FractionPanel.XProperty, Area.Width, _pan.X);
        LayOutLabels(_rowLabels, FractionPanel.YProperty, Area.Height, _pan.Y);

        void LayOutLabels(Panel? strip, AttachedProperty<double> along, double length, double pan)
        {
            for (int i = 0; i < strip?.Children.Count; i++)
            {
                double offset = length * Zoom * (i + 0.5) / strip.Children.Count + pan;
                strip.Children[i].SetValue(along, offset / length);
                strip.Children[i].IsVisible = offset >= -LabelOverhang && offset <= length + LabelOverhang;
            }
        }
    }

    private T? Find<T>(string styleClass) where T : Control => MinimapUtil.Find<T>(Host.MinimapRoot, styleClass);

    private void OnGeometryChanged(object? sender, SizeChangedEventArgs e) => RefreshLayout();

    private void OnPointerDown(object? sender, PointerPressedEventArgs e)
    {
        Point position = e.GetPosition(_mapArea);
        if (_dragPointer is null)
        {
            _didDrag = false;
            BeginDrag(e.Pointer, position);
        }
        else if (_pinchPointer is null && e.Pointer != _dragPointer)
        {
            (_pinchPointer, _pinchPointerPos, _didDrag) = (e.Pointer, position, true);
            (_pinchStartDist, _pinchStartZoom) = (Point.Distance(_dragPointerPos, position), Zoom);
        }
        else
        {
            return;
        }

        e.Pointer.Capture(_mapArea);
        e.Handled = true;
    }

    private void BeginDrag(IPointer pointer, Point position) => (_dragPointer, _dragStart, _dragPointerPos, _panStart) = (pointer, position, position, _pan);

    private void OnPointerMove(object? sender, PointerEventArgs e)
    {
        if (e.Pointer == _dragPointer)
            _dragPointerPos = e.GetPosition(_mapArea);
        else if (e.Pointer == _pinchPointer)
            _pinchPointerPos = e.GetPosition(_mapArea);
        else
            return;

        _didDrag |= Point.Distance(_dragStart, _dragPointerPos) > DragThreshold;
        if (!_didDrag)
            return;

        e.Handled = true;
        if (_pinchPointer is null)
        {
            _pan = _panStart + (_dragPointerPos - _dragStart);
            RefreshLayout();
        }
        else if (_pinchStartDist > PinchMinDistance)
        {
            ZoomAroundPoint((_dragPointerPos + _pinchPointerPos) / 2, (float)(Point.Distance(_dragPointerPos, _pinchPointerPos) / _pinchStartDist) * _pinchStartZoom);
        }
    }

    private void OnPointerUp(object? sender, PointerReleasedEventArgs e)
    {
        bool isClick = e.Pointer == _dragPointer && !_didDrag;
        e.Handled |= ReleasePointer(e.Pointer);
        if (isClick)
            OnMapClicked?.Invoke(ScreenToWorld(e.GetPosition(_mapArea)));
    }

    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e) => ReleasePointer(e.Pointer);

    /// <summary>
    /// Ends the drag or pinch of a pointer. After a pinch, the other finger continues with a drag. Returns false for an unknown pointer.
    /// </summary>
    private bool ReleasePointer(IPointer pointer)
    {
        if (pointer == _pinchPointer)
            BeginDrag(_dragPointer!, _dragPointerPos);
        else if (pointer != _dragPointer)
            return false;
        else if (_pinchPointer is { } other)
            BeginDrag(other, _pinchPointerPos);
        else
            _dragPointer = null;

        _pinchPointer = null;
        return true;
    }

    private void OnWheel(object? sender, PointerWheelEventArgs e)
    {
        if (Math.Abs(e.Delta.Y) < 0.001)
            return;

        ZoomAroundPoint(e.GetPosition(_mapArea), Zoom + WheelZoomStep * LinesPerNotch * (float)e.Delta.Y);
        e.Handled = true;
    }
}
