using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Which point of a mark lies on its place.</summary>
public enum EWorldUIAnchor { BottomCenter = 0, Center = 1, TopCenter = 2 }

/// <summary>
/// A mark that stands over something in the world: a nameplate, the ring of a zone. Many of them move every frame, so each
/// write is saved that would change nothing, and moving or hiding one never lays anything out.
/// </summary>
public abstract class WorldUIItem
{
    private const float MoveThresholdSq = 0.01f;
    private const float SizeThresholdSq = 0.25f;
    private const float OpacityThreshold = 0.01f;

    /// <summary>A mark that is almost opaque is painted without a layer of its own.</summary>
    private const float OpaqueThreshold = 0.95f;

    private readonly MutableTranslation _shift = new();
    private EWorldUIAnchor _anchor;
    private Vector2 _panelPosition;
    private Vector2 _size;
    private float _opacity = 1;
    private bool _hasSize;
    private bool _hasPosition;
    private bool _isInteractable;

    /// <summary>Carries the copy of the template; null once the mark is gone.</summary>
    public Panel Holder { get; private set; } = null!;
    public bool Shown { get; private set; }

    /// <summary>The frame in which its owner last asked for it, as <see cref="WorldUIPool{TKey, TItem}"/> counts.</summary>
    public int LastSeenFrame { get; set; }

    /// <summary>Makes the elements. The mark is hidden until it gets a place.</summary>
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

    /// <summary>Begins a new use, perhaps for another thing.</summary>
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

    /// <summary>Shows the mark at a place of its layer.</summary>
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

    /// <summary>Whether the player can click it while it is seen.</summary>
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

    /// <summary>The elements are there: look them up.</summary>
    protected virtual void OnBuilt() { }

    /// <summary>Forget the thing that the mark stood for.</summary>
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

        // Whole pixels: text between two of them would be rasterised anew each time.
        float unit = UiHost.Of(Holder)?.Scale ?? 1;
        _shift.MoveTo(MathF.Round((_panelPosition.X - _size.X / 2) * unit) / unit, MathF.Round((_panelPosition.Y - above) * unit) / unit);
    }

    /// <summary>Before its first layout a mark has no size and would flash up beside its place.</summary>
    private void ApplyVisibility()
    {
        bool isSeen = Shown && _hasSize;
        Holder.Opacity = isSeen ? _opacity : 0;
        Holder.IsHitTestVisible = isSeen && _isInteractable;
    }
}
