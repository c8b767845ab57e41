namespace Vantrel.Core;

/// <summary>Shows the picture of that part of the map over which the player looks.</summary>
public sealed class MinimapImagePlugin(Icon image) : MinimapPlugin
{
    public override void Start() => Refresh();
    public override void Tick(float deltaTime) => Refresh();

    private void Refresh()
    {
        if (MapDataManager.Instance.currentMap?.miniMapData is not { batchs.Length: > 0 } map || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        int index = Math.Max(0, Array.FindIndex(map.batchs, batch => Contains(batch.startPoint, map.batchSize, camera.Transform.Position)));
        if (index == Host.BatchIndex)
            return;

        Vector3 corner = map.batchs[index].startPoint;
        Host.BatchIndex = index;
        Host.WorldBounds = new RectF(corner.X, corner.Z, map.batchSize, map.batchSize);
        image.Sprite = UiSprite.Of(map.GetTexture(index));
    }

    private static bool Contains(Vector3 corner, float size, Vector3 point) =>
        point.X >= corner.X && point.X <= corner.X + size && point.Z >= corner.Z && point.Z <= corner.Z + size;
}
