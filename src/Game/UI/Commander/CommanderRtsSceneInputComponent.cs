/*
 * Turns pointer input into calls on the game mode by two routes. With a mouse, the SceneView
 * handlers follow a press from OnPressed through OnMoved to OnReleased or OnLost, with
 * _desktopButton marking it as open; on the mobile layout, the chrome's gestures arrive at OnTap,
 * OnDrag and OnPinch. RefreshInputMode sets what is live from the layout, the camera mode, box
 * selection and whether a unit is driven, and must run when one of them changes. Update binds the
 * camera once and turns it while a rotate button is held.
 */
using Avalonia;
using Avalonia.Input;
using Vantrel.Core.GameMode;
using MouseButton = Vantrel.Engine.MouseButton;

namespace Vantrel.Core;

/// <summary>Forwards pointer input on the battlefield to the game mode, which interprets it.</summary>
public sealed class CommanderRtsSceneInputComponent : CommanderRtsComponent, IUpdatable
{
    private const string PressedClass = "cm-rotate-btn--pressed";
    private const float RotateDegreesPerSecond = 60;

    private MobileSceneChrome _chrome = null!;
    private PointerTracker _rotateLeft = null!, _rotateRight = null!;
    private float _pinchStartDistance;
    private bool _cameraBound, _isBoxSelecting, _isDesktopDragging;

    /// <summary>The mouse button that is down on the battlefield, and the last position of the pointer.</summary>
    private MouseButton? _desktopButton;
    private Vector2 _pointerPosition;

    private bool IsStrategic => gameMode.CameraMode.Get() == ERtsCameraMode.Strategic;

    public override void OnActivate()
    {
        // Created before the chrome, as its layout callback runs RefreshInputMode, which uses both
        // trackers.
        _rotateLeft = new PointerTracker(view.RotateLeftButton) { PressedClass = PressedClass };
        _rotateRight = new PointerTracker(view.RotateRightButton) { PressedClass = PressedClass };
        _rotateLeft.Pressed += _rotateRight.Cancel;
        _rotateRight.Pressed += _rotateLeft.Cancel;

        _chrome = new MobileSceneChrome(view.Root, view.SceneView, view.MobileCameraCluster, view.MobileModeToggle) { onLayoutChanged = _ => RefreshInputMode() };
        _chrome.Gestures.onTap = OnTap;
        _chrome.Gestures.onDrag = OnDrag;
        _chrome.Gestures.onPinchBegin = () => _pinchStartDistance = gameMode.GetCameraDistance();
        _chrome.Gestures.onPinch = OnPinch;
        _chrome.Init();
    }

    public override void BindL10n() => _chrome.BindL10n();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_chrome.Attach, _chrome.Detach);
        view.SceneView.PointerPressed += OnPressed;
        view.SceneView.PointerMoved += OnMoved;
        view.SceneView.PointerReleased += OnReleased;
        Listen(() => view.SceneView.PointerCaptureLost += OnLost, () => view.SceneView.PointerCaptureLost -= OnLost);
        Watch(gameMode.CameraMode, RefreshInputMode);
        Watch(gameMode.ActedPawn, RefreshInputMode);
        Listen<GameModeStartBoxSelectionEvent>(_ => SetBoxSelecting(true));
        Listen<GameModeEndBoxSelectionEvent>(_ => SetBoxSelecting(false));
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // If the listeners go in the middle of a press, the game mode must still get its
        // EndPointerSelection.
        EndPress();
    }

    public void Update(float dt)
    {
        // The camera may still be loading when the screen opens.
        if (!_cameraBound && gameMode.GetFreeCamera() is { } camera)
        {
            _chrome.SetCamera(camera);
            _cameraBound = true;
        }

        _chrome.Tick();
        // The turn follows real time: a RealDelta of 0.05 gives 60 * 0.05 = 3 degrees, negative
        // for left.
        if (_rotateLeft.IsDown || _rotateRight.IsDown)
            gameMode.RotateCameraByStep((_rotateLeft.IsDown ? -1 : 1) * RotateDegreesPerSecond * GameTime.RealDelta);
    }

    public override void OnDeactivate()
    {
        _chrome.Dispose();
        base.OnDeactivate();
    }

    private void RefreshInputMode()
    {
        bool takesPointers = !IsActing && !_isBoxSelecting, takesFingers = takesPointers && _chrome.IsMobile;
        view.SceneView.IsHitTestVisible = takesPointers;
        _chrome.Gestures.DragMode = IsStrategic ? EMobileDragMode.None : EMobileDragMode.Orbit;
        gameMode.SetCameraEdgePanEnabled(!_chrome.IsMobile && !InputActionManager.IsTouchScreen());
        _chrome.SetActive(takesFingers, takesFingers);
        view.MobileCameraCluster.IsVisible = takesFingers;
        view.MobileCameraCluster.Classes.Set("cm-strategic", IsStrategic);
        view.RotateCluster.IsVisible = takesFingers && IsStrategic;
        // With the cluster hidden, a press still held on a rotate button could go on turning the
        // camera, so both are cancelled.
        if (view.RotateCluster.IsVisible)
            return;

        _rotateLeft.Cancel();
        _rotateRight.Cancel();
    }

    private void SetBoxSelecting(bool isSelecting)
    {
        _isBoxSelecting = isSelecting;
        RefreshInputMode();
    }

    private Vector2 ToScreen(Point position) => UDocUIUtil.PanelToScreen(view.root, position);

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (_chrome.IsMobile)
            return;

        PointerPointProperties held = e.GetCurrentPoint(null).Properties;
        // Reads the state of the buttons, left before right: with both down the press counts as
        // left, with neither as middle.
        _desktopButton = held.IsLeftButtonPressed ? MouseButton.Left : held.IsRightButtonPressed ? MouseButton.Right : MouseButton.Middle;
        gameMode.BeginPointerSelection(_pointerPosition = ToScreen(e.GetPosition(null)), _desktopButton.Value);
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        // The compound assignment evaluates its right side even when the flag is already set, so
        // further moves still reach the game mode, and one true result marks the whole press as a
        // drag.
        if (_desktopButton is { } button)
            _isDesktopDragging |= gameMode.DragPointerSelection(_pointerPosition = ToScreen(e.GetPosition(null)), button);
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        // Read before EndPress, which clears both fields. A press that became a drag yields null
        // and so no click; a plain left press first ends its selection and is then handled as a
        // click.
        MouseButton? click = _isDesktopDragging ? null : _desktopButton;
        _pointerPosition = ToScreen(e.GetPosition(null));
        EndPress();
        if (click is { } button)
            gameMode.HandlePointerClick(_pointerPosition, button);
    }

    private void OnLost(object? sender, PointerCaptureLostEventArgs e) => EndPress();

    /// <summary>
    /// Can be called twice: the button is null by then, so a capture lost after a normal release
    /// causes no second EndPointerSelection.
    /// </summary>
    private void EndPress()
    {
        if (_desktopButton is { } button)
            gameMode.EndPointerSelection(_pointerPosition, button);
        (_desktopButton, _isDesktopDragging) = (null, false);
    }

    private void OnTap(Vector2 position)
    {
        if (_chrome.IsMobile)
            gameMode.HandleTouchTap(ToScreen(new Point(position.X, position.Y)));
    }

    private void OnDrag(Vector2 position, Vector2 delta)
    {
        if (_chrome.IsMobile)
            gameMode.PanCameraByTouch(delta);
    }

    private void OnPinch(MobilePinch pinch)
    {
        // Scales the distance stored when the pinch began, so updates do not compound: from 40,
        // ratios of 1.1 and then 1.2 give 44 and 48.
        gameMode.SetCameraDistance(pinch.SpreadRatio * _pinchStartDistance);
        gameMode.PanCameraByTouch(pinch.MidpointDelta);
        gameMode.RotateCameraByTwist(pinch.TwistDegrees);
    }
}
