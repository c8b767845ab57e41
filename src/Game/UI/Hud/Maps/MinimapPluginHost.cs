using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Hosts the plugins that draw on one map, and holds the world area that is shown. Markers stand in a <see cref="FractionPanel"/> at
/// fractions of the map's size, north up.
/// </summary>
public sealed class MinimapPluginHost(Control root)
{
    /// <summary>Margin between the map's edge and a marker that is clamped to it, as a fraction of the map's size.</summary>
    private const float EdgeInset = 0.04f;

    private readonly List<MinimapPlugin> _plugins = [];

    public Control MinimapRoot => root;
    public FractionPanel Overlay { get; } = MinimapUtil.GetOverlay(root);

    /// <summary>World area that is shown, in metres: the minimum X and Z, and the extent.</summary>
    public RectF WorldBounds { get; set; }

    /// <summary>Index of the map tile that is shown, 0 if all are; -1 until one is shown.</summary>
    public int BatchIndex { get; set; } = -1;

    public TemplateSlot? GetTemplate(string name) => UDocUIUtil.FindElement<TemplateSlot>(root, name);

    public T? GetPlugin<T>() where T : MinimapPlugin => _plugins.OfType<T>().FirstOrDefault();

    public T AddPlugin<T>(T plugin) where T : MinimapPlugin
    {
        plugin.Host = this;
        _plugins.Add(plugin);
        return plugin;
    }

    public void Start() => _plugins.ForEach(static plugin => plugin.Start());
    public void Stop() => _plugins.ForEach(static plugin => plugin.Stop());
    public void Pause() => _plugins.ForEach(static plugin => plugin.Pause());
    public void Resume() => _plugins.ForEach(static plugin => plugin.Resume());

    public void Tick(float deltaTime)
    {
        foreach (MinimapPlugin plugin in _plugins)
            plugin.Tick(deltaTime);
    }

    /// <summary>Centres a marker on a point of the world.</summary>
    public void Place(Control mark, Vector3 point) => MinimapUtil.Place(mark, WorldBounds, point);

    /// <summary>Like <see cref="Place"/>, but clamps the player's own marker to the edge: an aircraft soon leaves the map.</summary>
    public void PlaceUnit(Control mark, BaseInitSystem unit)
    {
        Vector3 position = unit.GetPosition();
        if (unit.IsLocalPlayer() && !MinimapUtil.Contains(WorldBounds, position))
        {
            Vector2 inset = new Vector2(WorldBounds.Width, WorldBounds.Height) * EdgeInset;
            Vector2 kept = Vector2.Clamp(new Vector2(position.X, position.Z), WorldBounds.Min + inset, WorldBounds.Max - inset);
            position = new Vector3(kept.X, position.Y, kept.Y);
        }

        Place(mark, position);
    }
}

/// <summary>Part of a map view, such as the grid or the vehicles.</summary>
public abstract class MinimapPlugin
{
    public MinimapPluginHost Host { get; set; } = null!;

    public virtual void Start() { }
    public virtual void Stop() { }

    /// <summary>Called when the tactical map is closed.</summary>
    public virtual void Pause() { }
    public virtual void Resume() { }

    /// <param name="deltaTime">In seconds.</param>
    public virtual void Tick(float deltaTime) { }
}
