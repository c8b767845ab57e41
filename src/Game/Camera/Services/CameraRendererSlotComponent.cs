namespace Vantrel.Core;

/// <summary>The kinds of pictures that a camera can take.</summary>
public enum ECameraRendererSlot { Forward = 0, XRay = 1, Thermal = 2, SceneEditor = 4 }

/// <summary>Selects the renderer of a camera: its own, or temporarily another one.</summary>
public sealed class CameraRendererSlotComponent : SceneComponent
{
    private Camera _camera = null!;
    private ECameraRendererSlot _baseSlot;
    private ECameraRendererSlot? _overrideSlot;

    public static CameraRendererSlotComponent Of(Camera camera) =>
        camera.Object.Get<CameraRendererSlotComponent>() ?? camera.Object.Add<CameraRendererSlotComponent>(made => made._camera = camera);

    public void SetBase(ECameraRendererSlot slot)
    {
        _baseSlot = slot;
        Apply();
    }

    public void SetOverride(ECameraRendererSlot slot)
    {
        _overrideSlot = slot;
        Apply();
    }

    public void ClearOverride()
    {
        _overrideSlot = null;
        Apply();
    }

    public void Apply() => _camera.Profile = (_overrideSlot ?? _baseSlot) == ECameraRendererSlot.Thermal ? RenderProfile.Thermal : RenderProfile.Forward;
}
