using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Draws the grid of ten by ten squares.</summary>
public sealed class MinimapGridPlugin : MinimapPlugin
{
    public override void Start() => MinimapUtil.SetupGridLines(Host.MinimapRoot);
}

/// <summary>Shows a tile of the map, which sets the world area for the other plugins.</summary>
/// <param name="autoBatchSwitch">Follow the tile that the camera is over, instead of showing the first.</param>
/// <param name="autoGenerate">Render an image for maps that come without one.</param>
public sealed class MinimapImagePlugin(bool autoBatchSwitch, bool autoGenerate) : MinimapPlugin
{
    private bool _hasPicture;

    public override void Start() => Tick(0);

    public override void Tick(float deltaTime)
    {
        if (autoGenerate)
            MinimapUtil.EnsureMiniMapData();

        int index = autoBatchSwitch && CamManager.Instance.GetGameCamera() is { } camera ? MinimapUtil.GetBatchIndex(camera.Transform.Position) : 0;
        if (MinimapUtil.ComputeWorldBounds(index) is not { Width: > 0 } bounds || _hasPicture && index == Host.BatchIndex)
            return;

        (Host.BatchIndex, Host.WorldBounds) = (index, bounds);
        _hasPicture = MinimapUtil.LoadImage(Host.MinimapRoot, index);
    }
}

/// <summary>Icons of the scene's points of interest, such as depots and workshops.</summary>
public sealed class MinimapSceneIconPlugin : MinimapPlugin
{
    private (int Tile, int Items) _shown;

    public override void Start() => Refresh();

    public override void Tick(float deltaTime)
    {
        if (_shown != (Host.BatchIndex, SceneItemUISystem.Instance.Version))
            Refresh();
    }

    public void Refresh()
    {
        _shown = (Host.BatchIndex, SceneItemUISystem.Instance.Version);
        MinimapUtil.PopulateSceneIcons(Host.MinimapRoot, Host.WorldBounds);
    }
}

/// <summary>Lets the player drag the map's panel, which stays where it was left.</summary>
public sealed class MinimapDragPlugin(Control root, Control wrap, Control dragHandle) : MinimapPlugin
{
    private readonly FloatingPanelDragHelper _drag = new("Minimap", wrap, dragHandle, root);

    public override void Start() => _drag.Register();
    public override void Stop() => _drag.Unregister();
}
