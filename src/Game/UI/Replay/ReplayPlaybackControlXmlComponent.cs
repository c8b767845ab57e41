/*
 * Runs the replay dock in two directions: buttons send commands to the replay control, while
 * changes of its focus vehicle and camera type come back through listeners that redraw the dock.
 * PreActivate must run first, because it fetches the replay control and creates the camera helpers
 * that the later steps use. Update polls the rest each frame: photo mode, the arrival of the free
 * camera, the delayed handover after a camera switch, and the current tick. Without a replay
 * control, replay commands do nothing and the camera type counts as the recorded view.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>Playback controls: pause, speed, target vehicle, and camera.</summary>
public sealed partial class ReplayPlaybackControlXmlComponent : ReplayPlaybackXmlComponent, IUpdatable
{
    private const string ActiveCameraClass = "g-selected", HiddenClass = "g-hidden";
    private const string PausedClass = "rpb-play-button--paused", CollapsedDockClass = "rpb-dock--collapsed";
    private const string HiddenVehicleClass = "rpb-vehicle-section--hidden", ScrubbingTrackClass = "rpb-track--scrubbing";

    private readonly VehicleThumbnailBinder _thumbBinder = new();
    private IReplayPlaybackControl? _replayControl;
    private MobileSceneChrome _chrome = null!;
    private FreeCameraTuneControls _camTune = null!;

    /// <summary>Whether the free camera is connected to its controls. The camera is created shortly after the screen has opened.</summary>
    private bool _freeCamBound;

    /// <summary>
    /// The frame in which another camera was selected. The new camera is active, with its own field of view, at the end of the following
    /// frame.
    /// </summary>
    private int? _chosenInFrame;
    /// <summary>
    /// Kept apart from the dock's class so that BindL10n can write the right arrow again after a
    /// language change.
    /// </summary>
    private bool _isCollapsed;

    /// <summary>Speed to restore after a pause.</summary>
    private float _pausedPlaySpeed = 1;
    /// <summary>
    /// NaN equals no number, itself included, so the first RefreshPlaybackState draws even without
    /// force.
    /// </summary>
    private float _displayedSpeed = float.NaN;

    public override void PreActivate()
    {
        base.PreActivate();
        _replayControl = GameModeManager.Instance.ReplayPlaybackControl;
        // The layout callback reads _chrome.IsMobile, so Init is called only after the field is
        // assigned; a layout change raised during Init would already find it.
        _chrome = new MobileSceneChrome(
            view.root, view.ReplaySceneView, UDocUIUtil.SharedTemplate("MobileCameraCluster").CloneInto(view.MobileCameraCluster), view.ReplayMobileModeToggle)
        {
            onLayoutChanged = _ => RefreshCameraControls()
        };
        _camTune = new FreeCameraTuneControls(UDocUIUtil.SharedTemplate("CameraTuneCard").CloneInto(view.CameraTuneCard));
        _chrome.Init();
    }

    // No unsubscribing: the view is rebuilt for each replay.
    public override void OnActivate()
    {
        view.PlayPauseButton.Click += (_, _) => OnPlayPauseClicked();
        view.DecreaseSpeedButton.Click += (_, _) => ScaleSpeed(0.5f);
        view.IncreaseSpeedButton.Click += (_, _) => ScaleSpeed(2);
        view.PreviousVehicleButton.Click += (_, _) => _replayControl?.ToPreVehicle();
        view.NextVehicleButton.Click += (_, _) => _replayControl?.ToNextVehicle();
        // The camera buttons only set the type. The highlight and the controls follow through
        // OnCameraTypeChanged, so a switch made elsewhere updates the dock in the same way.
        view.RecordedCameraButton.Click += (_, _) => _replayControl?.ReplayCameraType.Set(EReplayCameraType.RecordedPlayerCamera);
        view.FollowCameraButton.Click += (_, _) => _replayControl?.ReplayCameraType.Set(EReplayCameraType.PlayerFollowCamera);
        view.FreeCameraButton.Click += (_, _) => _replayControl?.ReplayCameraType.Set(EReplayCameraType.FreeCamera);
        view.CollapseButton.Click += OnCollapseClicked;
        // The card's hidden class serves as its open state: if it is present, the click opens the
        // card, otherwise it closes it.
        view.ReplayCameraTuneButton.Click += (_, _) => ShowTuneCard(view.CameraTuneCard.Classes.Contains(HiddenClass));
        HookTimeline();

        SetVehicleInfo(null, _replayControl?.FocusVehicle.Get());
        RefreshCameraMode(_replayControl?.ReplayCameraType.Get() ?? EReplayCameraType.RecordedPlayerCamera);
        RefreshCameraControls();
        RefreshTimeline(_replayControl?.GetCurrentTick() ?? 0, force: true);
    }

    public override void BindL10n()
    {
        view.ReplayStateLabel.Text = LocalizationManager.Get("Replay");
        view.CameraModeLabel.Text = LocalizationManager.Get("ReplayCameraType");
        view.RecordedCameraButton.Content = LocalizationManager.Get("Replay");
        view.FollowCameraButton.Content = LocalizationManager.Get("CameraFollowTarget");
        view.FreeCameraButton.Content = LocalizationManager.Get("FreeCamera");
        view.ReplayCameraTuneButton.Content = LocalizationManager.Get("Camera");
        view.CollapseButton.Content = _isCollapsed ? "^" : "v";
        _chrome.BindL10n();
        _camTune.BindL10n();
        // Forced because the tooltip is localized: the speed is the same after a language change,
        // and an unforced refresh would return early.
        RefreshPlaybackState(force: true);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_chrome.Attach, _chrome.Detach);
        Listen(_camTune.Attach, _camTune.Detach);
        Listen(_replayControl?.FocusVehicle, SetVehicleInfo);
        Listen(_replayControl?.ReplayCameraType, OnCameraTypeChanged);
    }

    public void Update(float dt)
    {
        // Hide the controls in photo mode. Photo mode takes over the camera,
        // and returns it without changes that these controls make meanwhile.
        bool isPhoto = GameModeManager.Instance.HudContext.Get() == EBattleHudContext.Photo;
        // True only when the two are out of step: visible in photo mode, or hidden outside it. On
        // entry the controls are hidden and _freeCamBound stays as it was. On return it becomes
        // false, so TryBindFreeCamera below connects the camera again, in the same frame if it is
        // available.
        if (view.root.IsVisible == isPhoto)
        {
            view.root.IsVisible = !isPhoto;
            _freeCamBound &= isPhoto;
        }

        if (!_freeCamBound)
        {
            TryBindFreeCamera();
        }
        else if (GameTime.Frame > _chosenInFrame + 1 && _replayControl?.GetFreeCamera() is { } camera)
        {
            // For a camera chosen in frame 100, 101 > 101 fails and 102 is the first frame to get
            // here. Clearing the field ends the wait, since a comparison with null is false. If
            // GetFreeCamera gives null, the field stays set and the next frame tries again.
            _chosenInFrame = null;
            _camTune.SetCamera(camera);
        }

        _chrome.Tick();
        // Skipped while scrubbing, so that the polled tick does not pull the timeline away from
        // the player's position.
        if (!_isScrubbing && _replayControl is { } replay)
            RefreshTimeline(replay.GetCurrentTick(), force: false);
    }

    public override void OnDeactivate()
    {
        _chrome.Dispose();
        _camTune.Dispose();
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void OnPlayPauseClicked()
    {
        if (_replayControl is not { } replay)
            return;

        // At speed 2, the first click stores 2 and sets 0; the next click finds 0 and restores 2.
        // Only the pause is sent unclamped, so that a lower speed limit cannot turn 0 into slow
        // playback.
        float speed = replay.GetReplaySpeed();
        if (speed > 0)
            _pausedPlaySpeed = speed;
        replay.ChangeReplaySpeed(speed > 0 ? 0 : _pausedPlaySpeed, isClamp: speed <= 0);
        RefreshPlaybackState(force: true);
    }

    /// <summary>
    /// From speed 1 the buttons ask for 0.5 or 2. While paused the product is 0, and the clamp in
    /// ChangeReplaySpeed decides what comes of it; the label is drawn from the speed read back, not
    /// from the one requested.
    /// </summary>
    private void ScaleSpeed(float factor)
    {
        _replayControl?.ChangeReplaySpeed(_replayControl.GetReplaySpeed() * factor, isClamp: true);
        RefreshPlaybackState(force: false);
    }

    private void RefreshPlaybackState(bool force)
    {
        if (_replayControl is not { } replay)
            return;

        float speed = replay.GetReplaySpeed();
        if (!force && speed == _displayedSpeed)
            return;

        _displayedSpeed = speed;
        bool isPaused = speed <= 0;
        // Invariant formatting keeps the decimal point in each language: 0.25 gives "0.25x" and 1
        // gives "1x".
        view.SpeedLabel.Text = isPaused ? "--" : FormattableString.Invariant($"{speed:0.##}x");
        view.PlayPauseButton.Content = isPaused ? ">" : "II";
        view.PlayPauseButton.Classes.Set(PausedClass, isPaused);
        ToolTip.SetTip(view.PlayPauseButton, LocalizationManager.Get(isPaused ? "Resume" : "Pause"));
    }

    /// <summary>
    /// The signature is that of a FocusVehicle listener, and the old vehicle is not used. A null
    /// vehicle hides the section and empties the name, so nothing of the previous vehicle remains.
    /// </summary>
    private void SetVehicleInfo(BaseInitSystem? before, BaseInitSystem? vehicle)
    {
        view.VehicleSectionContainer.Classes.Set(HiddenVehicleClass, vehicle is null);
        view.VehicleNameLabel.Text = vehicle?.VehicleInfo?.GetDisplayName() ?? "";
        _thumbBinder.Load(view.VehicleThumbnailImage, vehicle?.VehicleInfo, int.MaxValue);
    }

    private void OnCollapseClicked(object? sender, RoutedEventArgs e)
    {
        _isCollapsed = !_isCollapsed;
        view.ControlDockContainer.Classes.Set(CollapsedDockClass, _isCollapsed);
        view.CollapseButton.Content = _isCollapsed ? "^" : "v";
    }

    private void TryBindFreeCamera()
    {
        if (_replayControl?.GetFreeCamera() is not { } camera)
            return;

        // Set before RefreshCameraControls, which treats the camera as not steerable while this is
        // false.
        _freeCamBound = true;
        _chrome.SetCamera(camera);
        _camTune.SetCamera(camera);
        RefreshCameraControls();
    }

    private void OnCameraTypeChanged(EReplayCameraType before, EReplayCameraType type)
    {
        RefreshCameraMode(type);
        // The recorded view needs no handover to the tuning controls, so null also cancels one
        // still pending from an earlier switch.
        _chosenInFrame = type == EReplayCameraType.RecordedPlayerCamera ? null : GameTime.Frame;
        RefreshCameraControls();
    }

    private void RefreshCameraMode(EReplayCameraType type)
    {
        view.RecordedCameraButton.Classes.Set(ActiveCameraClass, type == EReplayCameraType.RecordedPlayerCamera);
        view.FollowCameraButton.Classes.Set(ActiveCameraClass, type == EReplayCameraType.PlayerFollowCamera);
        view.FreeCameraButton.Classes.Set(ActiveCameraClass, type == EReplayCameraType.FreeCamera);
    }

    /// <summary>Shows the controls that suit the current camera. The recorded player's view has none, as it cannot be steered.</summary>
    private void RefreshCameraControls()
    {
        EReplayCameraType type = _replayControl?.ReplayCameraType.Get() ?? EReplayCameraType.RecordedPlayerCamera;
        bool isSteered = _freeCamBound && type != EReplayCameraType.RecordedPlayerCamera;
        // Each condition narrows the one before. On mobile with the follow camera, gestures are on
        // but the second argument of SetActive is false; with the free camera both are true; in
        // the recorded view both are false.
        bool hasGestures = isSteered && _chrome.IsMobile;
        _chrome.SetActive(hasGestures, hasGestures && type == EReplayCameraType.FreeCamera);
        if (_freeCamBound)
            _chrome.SetTouchDriving(hasGestures);

        // The button's highlight records whether the card was opened. If the card's real
        // visibility disagrees with it, or the camera cannot be steered, ShowTuneCard resets both
        // to closed. When they agree, an open card stays open, for instance on a switch from the
        // follow to the free camera.
        view.ReplayCameraTuneButton.Classes.Set(HiddenClass, !isSteered);
        view.TouchSwitch.Classes.Set(HiddenClass, !isSteered);
        if (!isSteered || view.CameraTuneCard.IsVisible != view.ReplayCameraTuneButton.Classes.Contains(ActiveCameraClass))
            ShowTuneCard(false);
    }

    private void ShowTuneCard(bool isShown)
    {
        // Card and button change together, because RefreshCameraControls compares the two to
        // notice a card that was hidden by other means.
        view.CameraTuneCard.Classes.Set(HiddenClass, !isShown);
        view.ReplayCameraTuneButton.Classes.Set(ActiveCameraClass, isShown);
    }
}
