using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>
/// What the local player's side of every kind of unit does: it takes a camera, listens to the player's keys, and has displays
/// open as long as the player looks out of the unit.
/// </summary>
/// <typeparam name="T">The camera rig of this kind of unit.</typeparam>
/// <param name="display">What only this kind has, beside the display that all have.</param>
/// <param name="overlays">What else <see cref="ShowDisplays"/> may open.</param>
public abstract partial class BasePlayerBehavior<T>(UIEnum display, params UDocUIEnum[] overlays) : GameComponent, IPlayerPawnBehavior where T : GameCameraRig
{
    private readonly List<IPawnInputBinding> _bindings = [];
    private readonly Lifetime _life = new();
    private bool _isLookingOut;

    protected PlayerInputBinder InputBinder { get; } = new();

    /// <summary>The camera is on its way to a fresh unit, or what was pressed to end that flight is still down: no trigger works.</summary>
    protected bool IsArriving { get; private set; }

    protected abstract BaseInitSystem CameraRigOwner { get; }

    /// <summary>Ends when the player leaves the unit for good.</summary>
    protected CancellationToken Life => _life.Token;

    /// <summary>The unit's record in the battle, over whatever the player does with it.</summary>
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

    /// <summary>At once: where the view glides back, a missile on its way would follow it.</summary>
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

    /// <summary>Once a frame, before any trigger is read.</summary>
    protected void FollowArrival(EPlayerCameraMode view, bool isAnyTriggerDown) =>
        IsArriving = view == EPlayerCameraMode.Intro || IsArriving && isAnyTriggerDown;

    /// <summary>Takes the camera that the unit had before, or a new one.</summary>
    protected async Task AcquireCameraRig(CancellationToken token)
    {
        // A new unit takes its driver before it is whole. The displays read all of it when they open.
        if (!CameraRigOwner.IsLoaded)
            await Frame.Next(token);

        // Who has left the battle meanwhile needs none. The unit goes a little later, with the map.
        if (LocalPlayerController.Instance is not null && !TryBindReclaimedRig(PlayerCameraManager.DefaultTransition))
            await LoadCameraRig(token);
    }

    /// <summary>Listens to the player's hands. It ends whenever they leave the unit.</summary>
    protected virtual void BindInput()
    {
        Entity.GetAll(_bindings);
        foreach (IPawnInputBinding part in _bindings)
            part.BindPlayerInput(InputBinder);
        InputBinder.BindValueChanged(InputActionManager.Instance.IsTouchInForce, (_, _) => ReopenDisplays());
        InputBinder.BindValueChanged(InputActionManager.Instance.IsGamePadInForce, (_, _) => ReopenDisplays());
    }

    /// <summary>The player looks out of the unit now.</summary>
    protected abstract void BindCameraRig(T rig);

    /// <summary>The player no longer does, if he ever did.</summary>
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

    /// <summary>Fingers have other displays than keys, and the player may have changed the settings that displays read when they open.</summary>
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
