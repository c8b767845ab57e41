using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.Media;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Vehicle type of a control: all ground vehicles, wheeled ones, aircraft or infantry.</summary>
public enum eDragCategory { Common = 0, RAC = 1, Flight = 2, Army = 3 }

/// <summary>
/// Container for a HUD control that the player may move, scale and fade; applies the layout from the profile. Its parent panel must fill
/// the screen. In a layout editor the control is disabled, and the container can be dragged.
/// </summary>
public sealed class DragCustom : Border
{
    private Thickness? _rectOriginMargin;
    private UIDragHelper? _drag;
    private UiHost? _ui;
    private float _scale = 1;

    public DragCustom() => HudObstacle.SetIsOn(this, true);

    /// <summary>Called when a layout was saved, or all were reset.</summary>
    public static Action? OnPlayerModifyPos { get; set; }

    public event Action? OnClicked;

    /// <summary>Prefix of the name under which the layout is stored.</summary>
    public string prefix { get; set; } = "";

    public bool isScalable { get; set; } = true;
    public eDragCategory dragCategory { get; set; }

    /// <summary>Whether the container is part of a layout editor.</summary>
    public bool inSetting
    {
        get;
        set
        {
            field = value;
            RefreshEditing();
        }
    }

    /// <summary>Offset from the position in the markup, to the right and upwards, in units of a screen of 1920 by 1080.</summary>
    public Vector2 Position
    {
        get;
        set
        {
            field = value;
            Place();
        }
    }

    private float Room => _ui?.LayoutFraction ?? 1;

    private string Key => prefix + GetRectName();

    /// <summary>
    /// Name for the layout: the last part of its own name or, without one, of its content's name. Example: "Fire01" for "#btn_Fire01".
    /// </summary>
    public string GetRectName()
    {
        string name = this.GetSelfAndLogicalDescendants().OfType<Control>().FirstOrDefault(static element => element.Name is not null)?.Name ?? "";
        return name[(name.LastIndexOf('_') + 1)..];
    }

    public void LoadUICustom()
    {
        UICustom layout = CommonDataManager.Instance.GetUICustom(Key) ?? new UICustom();
        ApplyUIScale(layout.scale);
        ApplyUIAlpha(layout.alpha);
        Position = layout.pos;
    }

    public void SaveUICustom()
    {
        CommonDataManager.Instance.SetUICustom(new UICustom { buttonName = Key, pos = Position, scale = GetUIScale(), alpha = GetUIAlpha() });
        OnPlayerModifyPos?.Invoke();
    }

    public void ApplyUIScale(float value)
    {
        if (!isScalable || value == _scale)
            return;

        _scale = value;
        RenderTransform = new ScaleTransform(value, value);
    }

    public float GetUIScale() => _scale;

    public void ApplyUIAlpha(float value) => Opacity = value;

    public float GetUIAlpha() => (float)Opacity;

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _ui = UiHost.Of(this);
        _ui?.Documents.SizeChanged += OnWindowResized;
        AddHandler(PointerPressedEvent, HandlePressed, RoutingStrategies.Tunnel);
        OnPlayerModifyPos += LoadUICustom;
        RefreshEditing();
        if (CommonDataManager.IsValid)
            LoadUICustom();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        RemoveHandler(PointerPressedEvent, HandlePressed);
        OnPlayerModifyPos -= LoadUICustom;
        _ui?.Documents.SizeChanged -= OnWindowResized;
        _ui = null;
        base.OnDetachedFromVisualTree(e);
    }

    private void OnWindowResized(object? sender, SizeChangedEventArgs e) => Place();

    private void Place()
    {
        Vector2 offset = Position * Room;
        Margin = (_rectOriginMargin ??= Margin) + new Thickness(offset.X, -offset.Y, -offset.X, offset.Y);
    }

    private void HandlePressed(object? sender, PointerPressedEventArgs e) => OnClicked?.Invoke();

    private void RefreshEditing()
    {
        Child?.IsHitTestVisible = !inSetting;
        Background = inSetting ? Brushes.Transparent : null;
        Classes.Set(UiInput.BlockCameraInputClass, inSetting);
        _drag?.Unregister();
        _drag = null;
        if (!inSetting || this.GetVisualParent() is not Control screen)
            return;

        _drag = new UIDragHelper(this, this, screen, UIDragHelper.DragAxis.Both) { OnDragged = MoveTo };
        _drag.Register();
    }

    private void MoveTo(double left, double top)
    {
        Position += new Vector2((float)(left - Bounds.X), (float)(Bounds.Y - top)) / Room;

        // Update the layout now: several moves may come in one frame, and each starts from the position that the last one has reached.
        UpdateLayout();
        SaveUICustom();
    }
}
