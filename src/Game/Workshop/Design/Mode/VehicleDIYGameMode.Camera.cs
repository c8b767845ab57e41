namespace Vantrel.Core.GameMode;

// Target of the free camera.
public sealed partial class VehicleDIYGameMode
{
    /// <summary>Fraction of the picture that a framed object fills.</summary>
    private const float FillFraction = 0.7f;

    /// <summary>Moves the camera so that the picked part fills the picture.</summary>
    public void FocusPickedRule()
    {
        if (GetCurrentPickedBinding() is { instanceObject: { } part, reference: { } reference })
            FrameThing(part, reference.renderers.Where(static renderer => renderer.Exists()));
    }

    /// <summary>Marks a scene object, and moves the camera so that it fills the picture.</summary>
    public void FocusItem(SceneObject sceneObject)
    {
        focusedItem.Set(sceneObject);
        FrameThing(sceneObject, sceneObject.Collect<MeshRenderer>());
    }

    private void FrameThing(SceneObject thing, IEnumerable<MeshRenderer> renderers)
    {
        if (FreeCamSystem?.CameraController is not { } camera)
            return;

        Bounds box = renderers.Aggregate(Bounds.Empty, static (all, renderer) => all.Union(renderer.Bounds));
        camera.MoveTo(box.IsEmpty ? thing.Transform.Position : box.Center);
        float radius = box.IsEmpty ? 0.5f : MathF.Max(box.Extents.Length(), 0.1f);
        camera.SetDistance(radius / (FillFraction * MathF.Tan(camera.Camera.FieldOfView * Turn.ToRadians / 2)));
        if (camera.IsOrthographic)
            camera.SetOrthographicSize(radius / FillFraction);
    }
}
