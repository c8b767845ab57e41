using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Blocks the screens while the game loads a vehicle, or waits for something else.</summary>
public sealed class GameMainOverlayLoadingComponent : GameMainOverlayComponent, IUpdatable
{
    /// <summary>After this time, a message about the slow vehicle appears.</summary>
    private const float SecondsToWarning = 5;

    /// <summary>In the garage, clicks pass through for this time, so that a double click on a vehicle works.</summary>
    private const float SecondsForSecondClick = 0.4f;

    private Spinner _spinner = null!;
    private string _vehicleName = "";
    private Action? _cancel;
    private bool _isVehicleLoading, _isFromMod;
    private float _loadingTime;

    public override void OnActivate() => _spinner = new Spinner(view.LoadingSpinner);

    public override void AddListeners()
    {
        base.AddListeners();
        view.ClearPickedVehicleButton.Click += OnClearPickedVehicle;
        view.GiveUpButton.Click += (_, _) => _cancel?.Invoke();
        Listen<GameModeLoadingVehicleEvent>(OnLoadVehicle);
        Listen<GameMainCommonShowLoadingEvent>(OnShowCommonLoading);
        Listen<GameMainCommonHideLoadingEvent>(OnHideCommonLoading);
    }

    public void Update(float dt)
    {
        if (!view.LoadingMask.IsVisible)
            return;

        _spinner.Update();
        if (!_isVehicleLoading || view.LoadingWarning.IsVisible)
            return;

        _loadingTime += GameTime.RealDelta;
        if (_loadingTime > SecondsForSecondClick)
            view.LoadingMask.IsHitTestVisible = true;
        if (_loadingTime <= SecondsToWarning)
            return;

        view.LoadingWarning.Text = LocalizationManager.Format(_isFromMod ? "LoadingModVehicleWaitWarning" : "LoadingVehicleWaitWarning", _vehicleName);
        view.LoadingWarning.IsVisible = true;
    }

    /// <summary>Clears the selected vehicle and offers to quit, for players whose garage starts with a vehicle that never finishes loading.</summary>
    private static void OnClearPickedVehicle(object? sender, RoutedEventArgs e)
    {
        GarageManager.Instance.ClearPickedVehicle();
        GameModeManager.Instance.AskToQuit("RestartGameWarning");
    }

    private void OnLoadVehicle(GameModeLoadingVehicleEvent loading)
    {
        // Ignore the end of loading if the mask does not show a vehicle: it may belong to other content by now.
        if (!loading.IsLoading && !_isVehicleLoading)
            return;

        _vehicleName = loading.VehicleName;
        _isFromMod = loading.IsFromMod;
        _isVehicleLoading = loading.IsLoading;
        _loadingTime = 0;
        ShowMask(loading.IsLoading, loading.VehicleName);
    }

    private void OnShowCommonLoading(GameMainCommonShowLoadingEvent loading)
    {
        _isVehicleLoading = false;
        ShowMask(true, loading.CommonInfo, loading.Cancel);
    }

    private void OnHideCommonLoading(GameMainCommonHideLoadingEvent done)
    {
        if (!_isVehicleLoading)
            ShowMask(false, "");
    }

    private void ShowMask(bool isShown, string caption, Action? giveUp = null)
    {
        _cancel = giveUp;
        view.GiveUpButton.IsVisible = giveUp is not null;
        view.LoadingLabel.Text = caption;
        view.LoadingWarning.IsVisible = false;
        view.ClearPickedVehicleButton.IsVisible = _isVehicleLoading && GarageManager.IsValid && GarageManager.Instance.inGarage.Get() &&
            CommonDataManager.Instance.GetMiscSetting().garageDefaultVehicleType == EGarageDefaultVehicleType.LastPicked;
        view.LoadingMask.IsVisible = isShown;
        view.LoadingMask.IsHitTestVisible = !_isVehicleLoading || !GarageManager.IsValid || !GarageManager.Instance.inGarage.Get();
    }
}
