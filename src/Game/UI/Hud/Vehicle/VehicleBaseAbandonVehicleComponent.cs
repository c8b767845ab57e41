namespace Vantrel.Core;

/// <summary>Gives the vehicle up when its key is held long enough.</summary>
public sealed class VehicleBaseAbandonVehicleComponent : VehicleBaseComponent, IUpdatable
{
    private const float ABANDON_TIME = 3;

    private float _curTime;
    private bool _isPressAbandon;

    private static InputAction Key => InputActionManager.Instance.gameControl.Ground.AbandonVehicle;

    public override void OnActivate() => view.abandonVehicle.IsVisible = false;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(() => Key.Started += OnStarted, () => Key.Started -= OnStarted);
        Listen(() => Key.Canceled += OnCanceled, () => Key.Canceled -= OnCanceled);
    }

    public void Update(float dt)
    {
        if (!_isPressAbandon)
            return;

        _curTime += dt;
        view.abandonProgress.Value = _curTime / ABANDON_TIME;
        if (_curTime < ABANDON_TIME)
            return;

        // End the press, so that holding the key longer does not give up the next vehicle, too.
        SetPressed(false);
        GameModeManager.AbandonVehicle();
    }

    // A test drive loses no vehicle, and its menu has a button to leave.
    private void OnStarted(InputActionContext context) => SetPressed(GameModeManager.HasActiveBattle);
    private void OnCanceled(InputActionContext context) => SetPressed(false);

    private void SetPressed(bool isPressed)
    {
        _isPressAbandon = isPressed;
        _curTime = 0;
        view.abandonVehicle.IsVisible = isPressed;
    }
}
