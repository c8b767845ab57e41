using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

/// <summary>
/// A map of the battle. It knows which part of the world is shown; its plugins put the marks on it. Marks stand in a
/// <see cref="FractionPanel"/> at shares of the map, north up.
/// </summary>
public sealed class MinimapPluginHost(Control root)
{
    private readonly List<MinimapPlugin> _plugins = [];

    public Control MinimapRoot => root;
    public FractionPanel Overlay { get; } = root.GetLogicalDescendants().OfType<FractionPanel>().First(static panel => panel.Classes.Contains("mm-overlay"));

    /// <summary>In metres: the smallest X and Z of the world that are shown, and how far it reaches from there.</summary>
    public RectF WorldBounds { get; set; }

    /// <summary>The picture of the map that is shown; -1 before the first.</summary>
    public int BatchIndex { get; set; } = -1;

    public TemplateSlot? GetTemplate(string name) => UDocUIUtil.FindElement<TemplateSlot>(root, name);

    public void AddPlugin(MinimapPlugin plugin)
    {
        plugin.Host = this;
        _plugins.Add(plugin);
    }

    public void Start() => _plugins.ForEach(static plugin => plugin.Start());
    public void Stop() => _plugins.ForEach(static plugin => plugin.Stop());

    public void Tick(float deltaTime)
    {
        foreach (MinimapPlugin plugin in _plugins)
            plugin.Tick(deltaTime);
    }

    /// <summary>Lays the middle of a mark on its place in the world.</summary>
    public void Place(Control mark, Vector3 point)
    {
        if (WorldBounds.Width <= 0 || WorldBounds.Height <= 0)
            return;

        // Rounded, so that a vehicle that only rocks on its springs is not painted anew.
        FractionPanel.SetCentred(mark, true);
        FractionPanel.SetX(mark, Math.Round((point.X - WorldBounds.X) / WorldBounds.Width, 3));
        FractionPanel.SetY(mark, Math.Round(1 - (point.Z - WorldBounds.Y) / WorldBounds.Height, 3));
    }
}

/// <summary>Something that a map shows.</summary>
public abstract class MinimapPlugin
{
    public MinimapPluginHost Host { get; set; } = null!;

    public virtual void Start() { }
    public virtual void Stop() { }

    /// <param name="deltaTime">Seconds since the last time.</param>
    public virtual void Tick(float deltaTime) { }
}
