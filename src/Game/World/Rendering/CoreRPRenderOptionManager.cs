namespace Vantrel.Core;

public enum eRPNRenderOption { SceneEditorForward = 4 }

/// <summary>Lets a scene select the renderer of the camera on this object.</summary>
public sealed class CoreRPRenderOptionManager : SceneComponent
{
    public eRPNRenderOption rpnOption = eRPNRenderOption.SceneEditorForward;

    protected override void OnFirstFrame()
    {
        if (Object.Get<Camera>() is { } camera)
            CameraRendererSlotComponent.Of(camera).SetBase((ECameraRendererSlot)rpnOption);
    }
}
