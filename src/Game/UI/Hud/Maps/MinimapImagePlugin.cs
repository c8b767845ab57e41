namespace Vantrel.Core;

/// <summary>Shows the picture of that part of the map over which the player looks.</summary>
public sealed class MinimapImagePlugin(Icon image) : MinimapPlugin
{
    public override void Start() => Refresh();
    public override void Tick(float deltaTime) => Refresh();

    private void Refresh()
    {
        MiniMapGenManager.Instance.EnsureMiniMapData();
        if (MapDataManager.Instance.currentMap?.miniMapData is not { batchs.Length: > 0 } map || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        int index = BatchAt(map, camera.Transform.Position);
        Vector3 corner = map.batchs[index].startPoint;
        Host.BatchIndex = index;
        Host.WorldBounds = new RectF(corner.X, corner.Z, map.batchSize, map.batchSize);

        // Also when the part is the same: a picture that is taken now arrives some frames later.
        image.Sprite = UiSprite.Of(map.GetTexture(index));
    }

    /// <summary>Outside of all parts it is the first one.</summary>
    private static int BatchAt(MiniMapData map, Vector3 point)
    {
        for (int i = 0; i < map.batchs.Length; i++)
        {
            if (Contains(map.batchs[i].startPoint, map.batchSize, point))
                return i;
        }

        return 0;
    }

    private static bool Contains(Vector3 corner, float size, Vector3 point) =>
        point.X >= corner.X && point.X <= corner.X + size && point.Z >= corner.Z && point.Z <= corner.Z + size;
}
