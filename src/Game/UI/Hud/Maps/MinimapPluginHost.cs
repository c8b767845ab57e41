using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// A map of the battle. It knows which part of the world is shown; its plugins put the marks on it. Marks stand in a
/// <see cref="FractionPanel"/> at shares of the map, north up.
/// </summary>
public sealed class MinimapPluginHost(Control root)
{
    /// <summary>So much of the map's width lies between a mark that is kept on it and its edge.</summary>
    private const float EdgeInset = 0.04f;

    private readonly List<MinimapPlugin> _plugins = [];

    public Control MinimapRoot => root;
    public FractionPanel Overlay { get; } = MinimapUtil.GetOverlay(root);

    /// <summary>In metres: the smallest X and Z of the world that are shown, and how far it reaches from there.</summary>
    public RectF WorldBounds { get; set; }

    /// <summary>The picture of the map that is shown; -1 before the first.</summary>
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

    /// <summary>Lays the middle of a mark on its place in the world.</summary>
    public void Place(Control mark, Vector3 point) => MinimapUtil.Place(mark, WorldBounds, point);

    /// <summary>An aircraft soon is beyond the map. The player's own mark then stays at the edge.</summary>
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

/// <summary>Something that a map shows.</summary>
public abstract class MinimapPlugin
{
    public MinimapPluginHost Host { get; set; } = null!;

    public virtual void Start() { }
    public virtual void Stop() { }

    /// <summary>While the map is hidden.</summary>
    public virtual void Pause() { }
    public virtual void Resume() { }

    /// <param name="deltaTime">Seconds since the last time.</param>
    public virtual void Tick(float deltaTime) { }
}
