using System.Diagnostics.CodeAnalysis;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Manages the source of the player's view. When the source changes, the view can blend from the last one.</summary>
public sealed class PlayerCameraManager
{
    /// <summary>If the last view is older than this, the new view cuts in instead of blending.</summary>
    private const float MaxBlendGapSeconds = 0.75f;

    /// <summary>The square of 150 m: over longer distances the view cuts instead of flying across the map.</summary>
    private const float MaxBlendSqrDistance = 22500;

    private readonly CameraRigCustody _custody = new();
    private IPlayerCameraStateSource? _currentSource;
    private PlayerCameraControlState _blendFrom;
    private PlayerCameraTransitionParams _transition;
    private float _blendTimeToGo;

    public static PlayerCameraTransitionParams DefaultTransition { get; set; } = new(0.45f, EPlayerCameraBlendFunction.EaseOut, 2);

    /// <summary>The player's last view, its time, and whether there has been one.</summary>
    public PlayerCameraControlState LastOutput { get; private set; }
    public float LastOutputTime { get; private set; } = float.NegativeInfinity;
    public bool HasLastOutput { get; private set; }

    /// <summary>The rig last taken into use; null once it is parked or destroyed.</summary>
    public GameCameraRig? CurrentRig => _custody.CurrentRig;

    /// <summary>The source of the player's view: a unit, or anything else that has taken the view.</summary>
    public IPlayerCameraStateSource? CurrentCameraSource => _currentSource is not null && IsShowing(_currentSource.OutputCamera) ? _currentSource : CurrentRig;

    public void SetCurrentCameraSource(IPlayerCameraStateSource source) => _currentSource = source;

    public void ReleaseCurrentCameraSource(IPlayerCameraStateSource? source)
    {
        if (_currentSource == source)
            _currentSource = CurrentRig;
    }

    /// <summary>Registers a loaded rig. The player looks through it from now on.</summary>
    public void RegisterRig(GameCameraRig rig) => RegisterRig(rig, DefaultTransition);

    public void RegisterRig(GameCameraRig rig, PlayerCameraTransitionParams transition)
    {
        _custody.Register(rig.Owner, rig);
        _currentSource = rig;
        ArmTransition(transition);
    }

    /// <summary>Takes the parked rig of a unit into use.</summary>
    public bool TryReclaimRig<T>(BaseInitSystem owner, [NotNullWhen(true)] out T? rig) where T : GameCameraRig =>
        TryReclaimRig(owner, DefaultTransition, out rig);

    public bool TryReclaimRig<T>(BaseInitSystem owner, PlayerCameraTransitionParams transition, [NotNullWhen(true)] out T? rig) where T : GameCameraRig
    {
        rig = null;
        if (!_custody.TryReclaim(owner, out GameCameraRig? parked))
            return false;

        parked.Unpark();
        _custody.ActivateHud(parked);
        _currentSource = parked;
        ArmTransition(transition);
        rig = (T)parked;
        return true;
    }

    /// <summary>Keeps a rig ready that is not in use yet.</summary>
    public void RegisterParkedRig(BaseInitSystem owner, GameCameraRig rig) => _custody.RegisterParked(owner, rig);

    public bool TryGetRig(BaseInitSystem owner, [NotNullWhen(true)] out GameCameraRig? rig) => _custody.TryGet(owner, out rig);

    public bool Park(BaseInitSystem owner)
    {
        if (!_custody.Park(owner, out GameCameraRig? rig))
            return false;

        ReleaseCurrentCameraSource(rig);
        return true;
    }

    /// <summary>Releases the camera of a unit that the player no longer drives. A takeover keeps the camera of the player's own vehicle.</summary>
    public void HandlePawnLost(IPawn pawn)
    {
        if (pawn.InitSystem is not { } owner)
            return;

        if (owner == PossessionService.SourceVehicle)
            Park(owner);
        else if (_custody.DestroyActive(owner, out GameCameraRig? rig))
            ReleaseCurrentCameraSource(rig);
    }

    /// <summary>Releases the camera of a unit that has died. The view can stay on it for this many seconds of game time.</summary>
    public void ReleaseDeferred(IPawn pawn, float keepTime)
    {
        if (pawn.InitSystem is { } owner && _custody.ReleaseDeferred(owner, keepTime, out GameCameraRig? rig, out bool destroyed) && destroyed)
            ReleaseCurrentCameraSource(rig);
    }

    public void ReleaseImmediate(IPawn pawn)
    {
        if (pawn.InitSystem is { } owner)
            ReleaseImmediate(owner);
    }

    public void ReleaseImmediate(BaseInitSystem owner)
    {
        bool wasActive = _custody.DestroyActive(owner, out GameCameraRig? rig);
        _custody.DestroyParked(owner);
        if (wasActive)
            ReleaseCurrentCameraSource(rig);
    }

    public void ReleaseParked(BaseInitSystem owner) => _custody.DestroyParked(owner);

    public void DestroyAll()
    {
        _custody.DestroyAll();
        _currentSource = null;
        _blendTimeToGo = 0;
        HasLastOutput = false;
        LastOutput = _blendFrom = default;
        _transition = default;
        LastOutputTime = float.NegativeInfinity;
    }

    /// <summary>Continues a blend, and records the view. Called at the end of each frame, when all cameras are in place.</summary>
    public void TickOutput(float deltaTime)
    {
        if (CurrentCameraSource is not { OutputCamera: { } camera } source || !IsShowing(camera))
            return;

        PlayerCameraControlState state = source.CaptureControlState();
        if (_blendTimeToGo > 0)
            Blend(ref state, camera, deltaTime);

        LastOutput = state;
        LastOutputTime = GameTime.Now;
        HasLastOutput = true;
    }

    private static bool IsShowing(Camera? camera) => camera.Exists() && camera.IsWorking;

    private void Blend(ref PlayerCameraControlState state, Camera camera, float deltaTime)
    {
        if (Vector3.DistanceSquared(state.Position, _blendFrom.Position) > MaxBlendSqrDistance)
        {
            _blendTimeToGo = 0;
            return;
        }

        _blendTimeToGo -= deltaTime;
        if (_blendTimeToGo <= 0)
            return;

        state = PlayerCameraOutput.BlendOutput(_blendFrom, state, _transition.GetBlendAlpha(1 - _blendTimeToGo / _transition.BlendTime));
        PlayerCameraOutput.Apply(camera, state);
    }

    private void ArmTransition(PlayerCameraTransitionParams transition)
    {
        _blendTimeToGo = 0;
        if (transition.BlendTime <= 0 || !HasLastOutput || GameTime.Now - LastOutputTime > MaxBlendGapSeconds)
            return;

        _blendFrom = LastOutput;
        _transition = transition;
        _blendTimeToGo = transition.BlendTime;
    }
}
