using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Keeps the camera rigs of units: those in use, and parked ones for later.</summary>
public sealed class CameraRigCustody
{
    private readonly Dictionary<BaseInitSystem, GameCameraRig> _activeRigs = [];
    private readonly Dictionary<BaseInitSystem, GameCameraRig> _parkedRigs = [];
    private readonly CameraHudCoordinator _cameraHud = new();
    private GameCameraRig? _currentRig;

    /// <summary>The rig last taken into use; null once it is parked or destroyed.</summary>
    public GameCameraRig? CurrentRig => _currentRig is { Root: { } root } && root.Exists() ? _currentRig : null;

    public void Register(BaseInitSystem owner, GameCameraRig rig)
    {
        _activeRigs[owner] = rig;
        _currentRig = rig;
        _cameraHud.SwitchTo(rig);
    }

    public void RegisterParked(BaseInitSystem owner, GameCameraRig rig) => _parkedRigs[owner] = rig;

    /// <summary>Marks a parked rig as in use. The caller attaches the camera and shows its displays.</summary>
    public bool TryReclaim(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig)
    {
        if (!_parkedRigs.Remove(owner, out rig))
            return false;

        _activeRigs[owner] = rig;
        _currentRig = rig;
        return true;
    }

    public bool TryGetActive(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig) => _activeRigs.TryGetValue(owner, out rig);

    public bool TryGet(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig) =>
        TryGetActive(owner, out rig) || _parkedRigs.TryGetValue(owner, out rig);

    /// <summary>Parks the rig of a unit that the player leaves, and may come back to.</summary>
    public bool Park(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig)
    {
        if (!TakeActive(owner, out rig))
            return false;

        ClearCurrent(rig);
        if (rig.IsReady)
            rig.Park();
        _parkedRigs[owner] = rig;
        return true;
    }

    public bool DestroyActive(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig)
    {
        if (!TakeActive(owner, out rig))
            return false;

        ClearCurrent(rig);
        rig.Destroy();
        return true;
    }

    /// <summary>
    /// Releases the rig of a unit that has died. If the view stays on the unit for a while, the rig remains the current one
    /// meanwhile.
    /// </summary>
    public bool ReleaseDeferred(BaseInitSystem owner, float keepTime, [NotNullWhen(true)] out GameCameraRig? rig, out bool destroyed)
    {
        destroyed = false;
        if (!TakeActive(owner, out rig))
            return false;

        if (keepTime > 0)
        {
            rig.ReleaseDeferred(keepTime);
            return true;
        }

        ClearCurrent(rig);
        rig.Destroy();
        destroyed = true;
        return true;
    }

    public void DestroyParked(BaseInitSystem owner)
    {
        if (_parkedRigs.Remove(owner, out GameCameraRig? rig))
            rig.Destroy();
    }

    public void DestroyAll()
    {
        _cameraHud.Clear();
        foreach (GameCameraRig rig in _activeRigs.Values)
            rig.Destroy();
        _activeRigs.Clear();
        foreach (GameCameraRig rig in _parkedRigs.Values)
            rig.Destroy();
        _parkedRigs.Clear();
        _currentRig = null;
    }

    public void ActivateHud(GameCameraRig rig) => _cameraHud.SwitchTo(rig);

    private bool TakeActive(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig)
    {
        if (!_activeRigs.Remove(owner, out rig))
            return false;

        _cameraHud.Clear(rig);
        return true;
    }

    private void ClearCurrent(GameCameraRig rig)
    {
        if (_currentRig == rig)
            _currentRig = null;
    }
}
