using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Which point of a marker lies on its position.</summary>
public enum EWorldUIAnchor { BottomCenter = 0, Center = 1, TopCenter = 2 }

/// <summary>
/// Base of a marker over something in the world: a nameplate, the ring of a zone. Many move in every frame, so writes that change nothing
/// are skipped, and moving a marker causes no layout.
/// </summary>
public abstract class WorldUIItem
{
    private const float MoveThresholdSq = 0.01f;
    private const float SizeThresholdSq = 0.25f;
    private const float OpacityThreshold = 0.01f;

    /// <summary>From this opacity on, a marker is painted as opaque, which saves a separate layer.</summary>
    private const float OpaqueThreshold = 0.95f;

    private readonly MutableTranslation _shift = new();
    private EWorldUIAnchor _anchor;
    private Vector2 _panelPosition;
    private Vector2 _size;
    private float _opacity = 1;
    private bool _hasSize;
    private bool _hasPosition;
    private bool _isInteractable;

    /// <summary>Parent of the template's copy. Null before the marker is built, and after it is destroyed.</summary>
    public Panel Holder { get; private set; } = null!;
    public bool Shown { get; private set; }

    /// <summary>The frame in which the owner last requested this marker, as counted by <see cref="WorldUIPool{TKey, TItem}"/>.</summary>
    public int LastSeenFrame { get; set; }

    /// <summary>Builds the elements. The marker is hidden until it is placed.</summary>
    public void Build(Panel layer, EWorldUIAnchor anchor, TemplateSlot template)
    {
        _anchor = anchor;
        Holder = new Panel
        {
            HorizontalAlignment = Avalonia.Layout.HorizontalAlignment.Left,
            VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top,
            RenderTransform = _shift,
            Opacity = 0,
            IsHitTestVisible = false
        };
        BuildContent(Holder, template);
        OnBuilt();
        Holder.SizeChanged += (_, e) => OnSizeChanged(new Vector2((float)e.NewSize.Width, (float)e.NewSize.Height));
        layer.Children.Add(Holder);
    }

    /// <summary>Resets the marker for its next use, perhaps for another object.</summary>
    public void Bind()
    {
        ResetRuntime();
        OnBind();
    }

    public void ResetRuntime()
    {
        _hasPosition = false;
        _opacity = 1;
    }

    /// <summary>Shows the marker at a position in its layer.</summary>
    public void Place(Vector2 position)
    {
        if (!_hasPosition || Vector2.DistanceSquared(_panelPosition, position) > MoveThresholdSq)
        {
            _panelPosition = position;
            _hasPosition = true;
            ApplyPosition();
        }

        if (!Shown)
        {
            Shown = true;
            ApplyVisibility();
        }
    }

    public void Hide()
    {
        if (!Shown)
            return;

        Shown = false;
        ApplyVisibility();
    }

    public void SetOpacity(float opacity)
    {
        opacity = opacity >= OpaqueThreshold ? 1 : opacity;
        if (MathF.Abs(opacity - _opacity) <= OpacityThreshold)
            return;

        _opacity = opacity;
        ApplyVisibility();
    }

    /// <summary>Whether the visible marker can be clicked.</summary>
    public void SetInteractable(bool isInteractable)
    {
        _isInteractable = isInteractable;
        ApplyVisibility();
    }

    public void Destroy()
    {
        (Holder.Parent as Panel)?.Children.Remove(Holder);
        Holder = null!;
        Shown = false;
    }

    protected virtual void BuildContent(Panel holder, TemplateSlot template) => template.CloneInto(holder);

    /// <summary>Called when the elements exist: look them up here.</summary>
    protected virtual void OnBuilt() { }

    /// <summary>Called by Bind: reset the state of the last object here.</summary>
    protected virtual void OnBind() { }

    private void OnSizeChanged(Vector2 size)
    {
        if (size.X <= 0 || size.Y <= 0 || _hasSize && Vector2.DistanceSquared(_size, size) <= SizeThresholdSq)
            return;

        bool isFirst = !_hasSize;
        _hasSize = true;
        _size = size;
        if (_hasPosition)
            ApplyPosition();
        if (isFirst)
            ApplyVisibility();
    }

    private void ApplyPosition()
    {
        float above = _anchor switch { EWorldUIAnchor.BottomCenter => _size.Y, EWorldUIAnchor.Center => _size.Y / 2, _ => 0 };

        // Use whole pixels: at fractions of a pixel, the text would be rasterised again with each movement.
        float unit = UiHost.Of(Holder)?.Scale ?? 1;
        _shift.MoveTo(MathF.Round((_panelPosition.X - _size.X / 2) * unit) / unit, MathF.Round((_panelPosition.Y - above) * unit) / unit);
    }

    /// <summary>Shows or hides the elements. Hides them until the first layout: without a size, they would flash up in the wrong place.</summary>
    private void ApplyVisibility()
    {
        bool isSeen = Shown && _hasSize;
        Holder.Opacity = isSeen ? _opacity : 0;
        Holder.IsHitTestVisible = isSeen && _isInteractable;
    }
}
