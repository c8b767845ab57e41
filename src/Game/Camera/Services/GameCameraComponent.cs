namespace Vantrel.Core;

/// <summary>Tells the camera manager of a camera that shows the game, as long as it is on.</summary>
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
