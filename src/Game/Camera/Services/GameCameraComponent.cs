namespace Vantrel.Core;

/// <summary>Registers its camera with the camera manager as one that shows the game, while the camera is on.</summary>
public sealed class GameCameraComponent : SceneComponent
{
    private bool _addCamera;

    protected override void OnEnabled()
    {
        if (_addCamera || !CamManager.IsValid)
            return;

        CamManager.Instance.AddCamera(Object.Get<Camera>()!);
        _addCamera = true;
    }

    protected override void OnDisabled()
    {
        if (!_addCamera)
            return;

        _addCamera = false;
        if (CamManager.IsValid)
            CamManager.Instance.RemoveCamera(Object.Get<Camera>()!);
    }
}
