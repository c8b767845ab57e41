namespace Vantrel.Core;

/// <summary>Tells which map item a click in the workshop has met.</summary>
public sealed class DIYMapComponentViewData : SceneComponent
{
    [NotStored] public DIYMapItemComponent? itemComponent;

    public string itemName => itemComponent?.GetDisplayName() ?? "";
}

/// <summary>Makes the boxes and icons by which the workshop shows what has no shape of its own.</summary>
public static class DIYMapDumpUtil
{
    /// <summary>A cube of one metre, as large as the item is scaled.</summary>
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
