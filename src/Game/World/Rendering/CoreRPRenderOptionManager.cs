namespace Vantrel.Core;

public enum eRPNRenderOption { SceneEditorForward = 4 }

/// <summary>Lets a scene say which kind of picture the camera on this object takes.</summary>
public sealed class CoreRPRenderOptionManager : SceneComponent
{
    public eRPNRenderOption rpnOption = eRPNRenderOption.SceneEditorForward;

    protected override void OnFirstFrame()
    {
        if (Object.Get<Camera>() is { } camera)
            CameraRendererSlotComponent.Of(camera).SetBase((ECameraRendererSlot)rpnOption);
    }
}
