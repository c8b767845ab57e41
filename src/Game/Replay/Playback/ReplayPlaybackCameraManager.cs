using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>The camera modes of a replay's viewer.</summary>
public enum EReplayCameraType
{
    /// <summary>The view of the player who recorded the replay.</summary>
    RecordedPlayerCamera = 0,

    /// <summary>A free camera that travels with one of the vehicles.</summary>
    PlayerFollowCamera = 1,
    FreeCamera = 2
}

/// <summary>Decides what the viewer of a replay sees: the recorded view, or that of a camera that the viewer flies.</summary>
public sealed partial class ReplayPlaybackCameraManager
{
    private const float StartDistance = 20;

    /// <summary>Seconds for which the camera stays with the wreck of the followed vehicle.</summary>
    private const float DeathHoldDuration = 2.5f;

    private readonly Dictionary<int, RecordedTarget> _recordedTargets = [];

    /// <summary>Units that can no longer be watched, by their recorded ids: their wrecks can be shown for a while.</summary>
    private readonly Dictionary<int, BaseInitSystem> _wrecks = [];

    /// <summary>The vehicles that can be followed, in the order in which they appeared. The viewer steps through them in this order.</summary>
    private readonly List<RecordedTarget> _followTargets = [];
    private readonly CancellationTokenSource _lifetime = new();
    private FreeCameraInitSystem? _freeCameraSource;
    private FreeCamera? _freeCam;
    private EReplayCameraType? _appliedCameraType;
    private int _targetIndex;

    /// <summary>The vehicle last chosen to be followed, even after it has been removed. Null until one is chosen.</summary>
    private RecordedTarget? _followed;

    /// <summary>The followed vehicle, if it has just died.</summary>
    private RecordedTarget? _lost;
    private float _lostUntil;

    /// <summary>The vehicle that the viewer watches, or null.</summary>
    public PropValue<BaseInitSystem?> FocusVehicle { get; } = new();
    public PropValue<EReplayCameraType> ReplayCameraType { get; } = new();
    public PropValue<ReplayCameraMode> RecordedCameraMode { get; } = new();

    private static PlayerCameraManager? PlayerCamera => LocalPlayerController.Instance?.CameraManager;

    /// <summary>The viewer's free camera; null until <see cref="CreateFreeCamera"/> is done.</summary>
    public FreeCamera? GetFreeCamera() => _freeCam;

    /// <summary>Whether a vehicle to follow has been chosen.</summary>
    public bool HasChoice => _followed is not null;

    public void SetTargetIndex(int index)
    {
        _targetIndex = Math.Clamp(index, 0, Math.Max(0, _followTargets.Count - 1));
        _followed = _followTargets.ElementAtOrDefault(_targetIndex);
        _lost = null;
    }

    /// <summary>Watches the next vehicle. If the watched one has died, it is no longer in the list, and the next one has taken its index.</summary>
    public void ToNextVehicle() => WatchVehicle(_lost is null ? _targetIndex + 1 : _targetIndex);
    public void ToPreVehicle() => WatchVehicle(_targetIndex - 1);

    /// <summary>Adds the viewer as a free camera without a team.</summary>
    public void CreateFreeCamera(Action onReady)
    {
        MapData? map = MapDataManager.Instance.currentMap;
        BattlePlayerManager.Instance.CreateFreeCameraPlayer(
            BattlePlayerManager.MainPlayerUid, map?.GetSceneCameraPos ?? Vector3.Zero, map?.GetSceneCameraRot ?? Quaternion.Identity, camera =>
            {
                camera.UIMode = FreeCameraUIMode.NoUI;
                camera.OnVehicleLoaded.AddListener(() =>
                {
                    _freeCameraSource = camera;
                    _freeCam = camera.CameraController!;
                    _freeCam.StaysAboveGround = true;
                    _freeCam.SetDistance(StartDistance);
                    camera.AddLockInput(this);
                    onReady();
                });
            });
    }

    /// <summary>Makes a vehicle watchable.</summary>
    /// <returns>Its index in the list of vehicles to watch, or -1.</returns>
    public int Attach(int replayEntityId, Transform followTarget, BaseInitSystem vehicle)
    {
        if (vehicle is not IPlayerCameraRigProvider provider)
        {
            GameLog.Error(LogModule.GameMode, $"Replay target {vehicle.Object.Name} does not provide a player camera rig");
            return -1;
        }

        if (_recordedTargets.TryGetValue(replayEntityId, out RecordedTarget? known) && known.FollowTarget == followTarget)
            return _followTargets.IndexOf(known);

        Detach(replayEntityId);
        foreach (RecordedTarget other in _recordedTargets.Values.Where(other => other.FollowTarget == followTarget).ToArray())
            Detach(other.EntityId);

        var target = new RecordedTarget(this, replayEntityId, vehicle, followTarget, provider);
        _recordedTargets.Add(replayEntityId, target);
        _followTargets.Add(target);

        // Follow the same player again after a death or a jump. The vehicle's id may be another one.
        if (_followed is { } gone && !_followTargets.Contains(gone) && (gone.Vehicle.PlayerName, gone.Vehicle.OwnerTeam) == (vehicle.PlayerName, vehicle.OwnerTeam))
            (_targetIndex, _followed) = (_followTargets.Count - 1, target);
        return _followTargets.Count - 1;
    }

    /// <param name="isDying">Whether the vehicle is dying. A viewer who follows it then sees its end.</param>
    public void Detach(int replayEntityId, bool isDying = false)
    {
        if (!_recordedTargets.Remove(replayEntityId, out RecordedTarget? target))
            return;

        if (_activeRecordedTarget == target)
            DeactivateRecordedRig();
        _wrecks[replayEntityId] = target.Vehicle;
        if (isDying && ReplayCameraType.Get() == EReplayCameraType.PlayerFollowCamera && FindWatched() == target)
            (_lost, _lostUntil) = (target, GameTime.Now + DeathHoldDuration);
        else if (FocusVehicle.Get() == target.Vehicle)
            FocusVehicle.Set(null);
        target.Release();
        PlayerCamera?.ReleaseImmediate(target.Vehicle);

        int index = _followTargets.IndexOf(target);
        _followTargets.RemoveAt(index);
        if (index < _targetIndex)
            _targetIndex--;
    }

    /// <summary>Moves the camera with the watched vehicle. Called every frame, when the vehicles are in place.</summary>
    public void OnFrameUpdated()
    {
        if (_freeCam is not { } camera)
            return;

        EReplayCameraType type = ReplayCameraType.Get();
        if (type != _appliedCameraType)
            PrepareCameraType(type, camera);
        _appliedCameraType = type;

        if (type == EReplayCameraType.RecordedPlayerCamera)
            return;

        RecordedTarget? watched = type == EReplayCameraType.PlayerFollowCamera ? FindWatched() : null;
        if (watched is not null)
            camera.MoveTo(watched.FollowTarget.Position);
        FocusVehicle.Set(watched?.Vehicle);
    }

    public void OnExit()
    {
        _lifetime.Cancel();
        _lifetime.Dispose();
        foreach (RecordedTarget target in _recordedTargets.Values)
            target.Release();
        _recordedTargets.Clear();
        _followTargets.Clear();
        _wrecks.Clear();
        _activeRecordedTarget = _lost = _followed = null;
        _freeCameraSource = null;
        _freeCam = null;
    }

    /// <summary>Follows the vehicle at this index. The list does not wrap around.</summary>
    private void WatchVehicle(int index)
    {
        SetTargetIndex(index);
        ReplayCameraType.Set(EReplayCameraType.PlayerFollowCamera);
    }

    private RecordedTarget? FindWatched()
    {
        if (_lost is { } lost && lost.Vehicle.Exists() && GameTime.Now < _lostUntil)
            return lost;

        _lost = null;
        if (_followTargets.Count == 0)
            return null;

        _targetIndex = Math.Clamp(_targetIndex, 0, _followTargets.Count - 1);
        return _followTargets[_targetIndex];
    }

    private void PrepareCameraType(EReplayCameraType type, FreeCamera camera)
    {
        if (type == EReplayCameraType.RecordedPlayerCamera)
        {
            _freeCameraSource!.AddLockInput(this);
            _lastPlaybackMs = double.NaN;
            return;
        }

        DeactivateRecordedRig();
        _freeCameraSource!.RemoveLockInput(this);
        Transform view = camera.CameraTransform;
        camera.MoveTo(type == EReplayCameraType.PlayerFollowCamera && FindWatched() is { } watched
            ? watched.FollowTarget.Position
            : view.Position + view.Forward * Math.Clamp(camera.GetDistance(), FreeCamera.MinDistance, FreeCamera.MaxDistance));
        camera.Init();
    }

    /// <summary>A vehicle that can be watched. Removed with its vehicle.</summary>
    private sealed class RecordedTarget
    {
        private readonly ReplayPlaybackCameraManager _owner;
        private readonly CancellationTokenSource _lifetime;

        public RecordedTarget(ReplayPlaybackCameraManager owner, int entityId, BaseInitSystem vehicle, Transform followTarget, IPlayerCameraRigProvider rigProvider)
        {
            (_owner, EntityId, Vehicle, FollowTarget, RigProvider) = (owner, entityId, vehicle, followTarget, rigProvider);
            _lifetime = CancellationTokenSource.CreateLinkedTokenSource(owner._lifetime.Token);
            Token = _lifetime.Token;
            vehicle.OnVehicleDestroyed.AddListener(Leave);
            vehicle.OnSceneNodeDestroyed.AddListener(Leave);
        }

        public int EntityId { get; }
        public BaseInitSystem Vehicle { get; }
        public Transform FollowTarget { get; }
        public IPlayerCameraRigProvider RigProvider { get; }
        public CancellationToken Token { get; }

        /// <summary>Whether the vehicle's camera is being loaded.</summary>
        public bool IsLoading { get; set; }

        public void Release()
        {
            Vehicle.OnVehicleDestroyed.RemoveListener(Leave);
            Vehicle.OnSceneNodeDestroyed.RemoveListener(Leave);
            _lifetime.Cancel();
            _lifetime.Dispose();
        }

        private void Leave() => _owner.Detach(EntityId);
    }
}
