namespace Vantrel.Core;

/// <summary>The displays that belong to one unit's camera.</summary>
public interface ICameraHudPresenter
{
    void Activate();
    void Deactivate();
}

/// <summary>For units whose camera has no displays.</summary>
public sealed class EmptyCameraHudPresenter : ICameraHudPresenter
{
    public void Activate() { }
    public void Deactivate() { }
}

/// <summary>Shows the displays of one camera at a time.</summary>
public sealed class CameraHudCoordinator
{
    private readonly EmptyCameraHudPresenter _emptyPresenter = new();
    private ICameraHudPresenter _activePresenter;

    public CameraHudCoordinator() => _activePresenter = _emptyPresenter;

    public void SwitchTo(GameCameraRig rig)
    {
        if (rig.CameraHud == _activePresenter)
            return;

        _activePresenter.Deactivate();
        _activePresenter = rig.CameraHud;
        _activePresenter.Activate();
    }

    public void Clear(GameCameraRig rig)
    {
        if (rig.CameraHud == _activePresenter)
            Clear();
    }

    public void Clear()
    {
        _activePresenter.Deactivate();
        _activePresenter = _emptyPresenter;
    }
}
