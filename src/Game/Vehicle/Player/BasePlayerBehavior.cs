using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// Base of the local player's behaviour on any unit: acquires the camera, binds
/// the player's input, and opens displays while the player looks out of the unit.
/// </summary>
/// <typeparam name="T">The camera rig of this kind of unit.</typeparam>
/// <param name="display">The display of this kind of unit, in addition to the common one.</param>
/// <param name="overlays">Further displays that <see cref="ShowDisplays"/> may open.</param>
public abstract partial class BasePlayerBehavior<T>(UIEnum display, params UDocUIEnum[] overlays) : GameComponent, IPlayerPawnBehavior where T : GameCameraRig
{
    private readonly List<IPawnInputBinding> _bindings = [];
    private readonly Lifetime _life = new();
    private bool _isLookingOut;

    protected PlayerInputBinder InputBinder { get; } = new();

    /// <summary>
    /// Whether triggers are ignored: while the camera flies to a new unit, and then until all
    /// of them are released. Otherwise, the click that skips the flight would fire a shot.
    /// </summary>
    protected bool IsArriving { get; private set; }

    protected abstract BaseInitSystem CameraRigOwner { get; }

    /// <summary>Cancelled when this behaviour is deactivated.</summary>
    protected CancellationToken Life => _life.Token;

    /// <summary>Returns the current battle result of the unit's player, or a new one.</summary>
    public static BattleResult CreateBattleResult(BaseInitSystem owner) =>
        owner.OwnerBattlePlayer?.EnsureBattleResult(owner.VehicleInfo!) ?? new BattleResult(owner.VehicleInfo!.GetLoadGUID());

    public override void OnActivate()
    {
        base.OnActivate();
        _life.Begin();
        InputActionManager.Instance.AddUsage(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        BindInput();
        Listen(CommonDataManager.SettingCallbacks.OnSettingsClosed, ReopenDisplays);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        InputBinder.UnbindAll();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _life.End();
        CloseView();
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveUsage(this);
        LeaveBattleResult();
    }

    public virtual void Suspend()
    {
        InputBinder.UnbindAll();
        CloseView();
    }

    /// <summary>Cuts to the unit's camera: during a blend, a missile in flight would follow the moving view.</summary>
    public virtual void Resume()
    {
        BindInput();
        TryBindReclaimedRig(PlayerCameraTransitionParams.Cut);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _bindings.Clear();
        _battleResult = null;
        _isSavedBattleResult = _radarVoiceWasActive = IsArriving = false;
    }

    /// <summary>Updates <see cref="IsArriving"/>. Call once a frame, before reading any trigger.</summary>
    protected void FollowArrival(EPlayerCameraMode view, bool isAnyTriggerDown) =>
        IsArriving = view == EPlayerCameraMode.Intro || IsArriving && isAnyTriggerDown;

    /// <summary>Takes the unit's earlier camera rig, or loads a new one.</summary>
    protected async Task AcquireCameraRig(CancellationToken token)
    {
        // A new unit gets its driver before it is complete, but displays read all of the unit when they open.
        if (!CameraRigOwner.IsLoaded)
            await Frame.Next(token);

        // No rig is needed if the player has left the battle. The unit is then removed a little later, with the map.
        if (LocalPlayerController.Instance is not null && !TryBindReclaimedRig(PlayerCameraManager.DefaultTransition))
            await LoadCameraRig(token);
    }

    /// <summary>Binds the player's input. Unbound whenever the player leaves the unit.</summary>
    protected virtual void BindInput()
    {
        Entity.GetAll(_bindings);
        foreach (IPawnInputBinding part in _bindings)
            part.BindPlayerInput(InputBinder);
        InputBinder.BindValueChanged(InputActionManager.Instance.IsTouchInForce, (_, _) => ReopenDisplays());
        InputBinder.BindValueChanged(InputActionManager.Instance.IsGamePadInForce, (_, _) => ReopenDisplays());
    }

    /// <summary>Called when the player begins to look out of the unit.</summary>
    protected abstract void BindCameraRig(T rig);

    /// <summary>Called when the player stops looking out of the unit, even if the camera was never bound.</summary>
    protected abstract void ReleaseCameraRig();

    /// <summary>Opens the displays that this unit needs.</summary>
    protected virtual void ShowDisplays() => UIManager.Instance.ShowUI(UIEnum.VEHICLE_BASE_UI);

    protected virtual void RemoveDisplays()
    {
        if (UIManager.IsValid)
        {
            UIManager.Instance.RemoveUI(UIEnum.VEHICLE_BASE_UI);
            UIManager.Instance.RemoveUI(display);
        }

        if (UDocUIManager.IsValid)
            Array.ForEach(overlays, UDocUIManager.Instance.RemoveUI);
    }

    /// <summary>Opens the displays again: touch needs other displays than keys, and displays read settings when they open.</summary>
    private void ReopenDisplays()
    {
        if (!_isLookingOut)
            return;

        RemoveDisplays();
        ShowDisplays();
    }

    private void OpenView(T rig)
    {
        BindCameraRig(rig);
        _isLookingOut = true;
        ShowDisplays();
    }

    private void CloseView()
    {
        _isLookingOut = false;
        ReleaseCameraRig();
        RemoveDisplays();
    }

    private bool TryBindReclaimedRig(PlayerCameraTransitionParams transition)
    {
        if (!LocalPlayerController.Instance!.CameraManager.TryReclaimRig(CameraRigOwner, transition, out T? rig))
            return false;

        OpenView(rig);
        return true;
    }

    private async Task LoadCameraRig(CancellationToken token)
    {
        var rig = (T)((IPlayerCameraRigProvider)CameraRigOwner).CreatePlayerCameraRig();
        if (!await rig.LoadAsync(token))
            return;

        LocalPlayerController.Instance!.CameraManager.RegisterRig(rig);
        OpenView(rig);
    }
}
