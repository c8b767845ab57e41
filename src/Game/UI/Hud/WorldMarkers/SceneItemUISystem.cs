using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Shows the icons of registered objects over the scene. The maps show the same objects.</summary>
public sealed class SceneItemUISystem : IManager<SceneItemUISystem>
{
    private const int MaxInstanceCount = 1024;

    /// <summary>Below the sight and the vehicle's HUD.</summary>
    private const int ScreenOrder = -2;
    private const double IconSize = 36;

    private readonly List<ISceneItemUI> _items = [];

    /// <summary>Contains an icon for each item, in the same order. The layer is on the screen only while there are items.</summary>
    private readonly Canvas _layer = new() { IsHitTestVisible = false };

    /// <summary>All registered items, oldest first.</summary>
    public IReadOnlyList<ISceneItemUI> Items => _items;

    /// <summary>Changes when items come or go.</summary>
    public int Version { get; private set; }

    /// <summary>Adds an item. Returns false if it is already registered, or if there are too many items.</summary>
    public bool RegisterComponent(ISceneItemUI item)
    {
        if (_items.Count >= MaxInstanceCount)
            GameLog.Error(LogModule.System, $"A scene cannot have more than {MaxInstanceCount} icons.");
        if (_items.Count >= MaxInstanceCount || _items.Contains(item))
            return false;

        if (_items.Count == 0)
            SceneHost.Current.Service<UiService>().Ui.Open(_layer, UiBand.Vehicle, ScreenOrder);
        _items.Add(item);
        _layer.Children.Add(new Icon { Sprite = UiSprite.Of(item.icon), Width = IconSize, Height = IconSize, IsVisible = false, RenderTransform = new TranslateTransform() });
        Version++;
        return true;
    }

    public void UnRegisterComponent(ISceneItemUI item)
    {
        if (_items.IndexOf(item) is not (>= 0 and var index))
            return;

        _items.RemoveAt(index);
        _layer.Children.RemoveAt(index);
        Version++;
        if (_items.Count == 0)
            UiHost.Of(_layer)?.Close(_layer);
    }

    /// <summary>Items whose icons cover a pixel, topmost first.</summary>
    /// <param name="pixel">From the lower left.</param>
    public IEnumerable<ISceneItemUI> At(Vector2 pixel)
    {
        if (!WorldUIProjector.TryBegin(_layer, out WorldUIProjector view))
            yield break;

        Vector2 position = view.ToPanel(pixel);
        for (int i = _items.Count - 1; i >= 0; i--)
        {
            var corner = (TranslateTransform)_layer.Children[i].RenderTransform!;
            if (_layer.Children[i].IsVisible && new Rect(corner.X, corner.Y, IconSize, IconSize).Contains(new Point(position.X, position.Y)))
                yield return _items[i];
        }
    }

    protected override void OnLateFrame(float dt)
    {
        if (_items.Count == 0)
            return;

        bool hasView = WorldUIProjector.TryBegin(_layer, out WorldUIProjector view) && HudVisibilityPolicy.ShowZoneMarkers(GameModeManager.Instance.HudContext.Get());
        for (int i = 0; i < _items.Count; i++)
        {
            (ISceneItemUI item, Control icon, Vector2 position) = (_items[i], _layer.Children[i], default);
            if (hasView && item.isAlwaysOnScreen)
                view.ProjectClamped(item.iconPosition, ScreenManager.GAP, out position, out _);
            icon.IsVisible = hasView && (item.isAlwaysOnScreen ||
                Vector3.Distance(view.CameraPosition, item.iconPosition) < item.seenWithin && view.TryProject(item.iconPosition, (float)IconSize, out position));

            // Whole units, so that a camera that hardly moves causes no repaint.
            var shift = (TranslateTransform)icon.RenderTransform!;
            (shift.X, shift.Y) = (MathF.Round(position.X) - IconSize / 2, MathF.Round(position.Y) - IconSize / 2);
        }
    }
}

/// <summary>
/// Shows an icon over its object while the object is active. The map editor only deactivates deleted objects, whose icons must disappear.
/// </summary>
public sealed class PureSceneItemUI : SceneComponent, ISceneItemUI
{
    private bool _isStarted;

    [Stored] public Texture? icon { get; set; }
    public Vector3 iconPosition => Transform.Position;
    public bool isAlwaysOnScreen => false;

    /// <summary>No limit, since the camera of the map editor is far above.</summary>
    public float seenWithin => float.PositiveInfinity;

    protected override void OnFirstFrame()
    {
        _isStarted = true;
        SceneItemUISystem.Instance.RegisterComponent(this);
    }

    protected override void OnEnabled()
    {
        if (_isStarted)
            SceneItemUISystem.Instance.RegisterComponent(this);
    }

    protected override void OnDisabled()
    {
        if (SceneItemUISystem.IsValid)
            SceneItemUISystem.Instance.UnRegisterComponent(this);
    }
}
