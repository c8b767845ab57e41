namespace Vantrel.Core;

/// <summary>Identifies the map item that a click has hit.</summary>
public sealed class DIYMapComponentViewData : SceneComponent
{
    [NotStored] public DIYMapItemComponent? itemComponent;

    public string itemName => itemComponent?.GetDisplayName() ?? "";
}

/// <summary>Creates the boxes and icons that mark items in the workshop.</summary>
public static class DIYMapDumpUtil
{
    /// <summary>Creates a cube of one metre, scaled with the item.</summary>
    public static MeshRenderer CreateDump(Transform root)
    {
        SceneObject cube = Scene.Create("Cube", root);
        cube.Layer = SceneLayers.GizmoLayer;
        cube.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        cube.Add<BoxCollider>(static box => (box.Size, box.IsTrigger) = (Vector3.One, true));
        return cube.Add<MeshRenderer>(static renderer => (renderer.Mesh, renderer.Materials) = (GizmoMeshUtil.BuildCube(1), [new Material(Shaders.Get("unlit"))]));
    }

    public static void CreateSceneIcon(Transform root, Texture? icon)
    {
        if (icon is not null && SceneItemUISystem.IsValid)
            root.Object.Add<PureSceneItemUI>(marker => marker.icon = icon);
    }
}
