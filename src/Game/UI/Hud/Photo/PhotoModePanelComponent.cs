/*
 * Runs photo mode's screen: it joins the camera overlay, the shutter, the preview and the focus
 * marker. OnActivate builds the overlay, which the other methods rely on. TakePicture captures and
 * decodes, then hands over to ShowPreview, which alone changes _shot and locks or frees the
 * camera. SavePicture closes the preview only on success. Both async methods check after waiting
 * whether the screen is still alive before they touch the view.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>Photo mode: takes a picture without the HUD, shows a preview, and saves it on request.</summary>
public sealed class PhotoModePanelComponent : UIChildComponent<PhotoModePanelCtrl, PhotoModePanel_ViewBinding>, IUpdatable
{
    private const int FocusMarkerHoldMs = 700;

    private PhotoModePlugin _photoPlugin = null!;
    private FreeCamera _camera = null!;
    private FreeCameraOverlayChrome _overlay = null!;
    private UiTimer? _focusMarkerHide;

    /// <summary>The picture in the preview.</summary>
    private PixelBlock? _shot;
    private bool _capturing;

    // No unsubscribing: the view is rebuilt for each opening.
    public override void OnActivate()
    {
        _photoPlugin = GameModeManager.Instance.GetGameMode()!.GetPlugin<PhotoModePlugin>()!;
        _camera = _photoPlugin.Camera!;
        _overlay = new FreeCameraOverlayChrome(
            view.root, view.PhotoSceneView, view.PhotoMobileCameraCluster, view.PhotoMobileModeToggle, view.PhotoCameraTuneCard, view.PhotoCameraTuneButton);
        _overlay.SetCamera(_camera);
        _overlay.Tune.EnableDepthOfField();
        _overlay.Init();
        FreeCameraKeys.Show(UDocUIUtil.SharedTemplate("FreeCameraKeys").CloneInto(view.PhotoKeys));

        _overlay.Scene.Gestures.onTap = position => FocusAt(new Point(position.X, position.Y));
        view.PhotoClickView.PointerPressed += OnScenePressed;
        view.PhotoExitButton.Click += (_, _) => _photoPlugin.Exit();
        view.PhotoShutterButton.Click += (_, _) => TakePicture().Forget("Taking a photo");
        view.PhotoPreviewSaveButton.Click += (_, _) => SavePicture().Forget("Saving a photo");
        view.PhotoPreviewCancelButton.Click += (_, _) => ShowPreview(null, null);
    }

    public override void BindL10n() => _overlay.BindL10n();

    public override void AddListeners()
    {
        base.AddListeners();
        // Pairs the two calls, so that the overlay's handlers are removed along with the screen's
        // other listeners.
        Listen(_overlay.Attach, _overlay.Detach);
    }

    public void Update(float dt) => _overlay.Tick();

    public override void OnDeactivate()
    {
        // Frees the camera's input, which would otherwise stay locked if the screen closes during
        // a preview.
        ShowPreview(null, null);
        _focusMarkerHide?.Pause();
        _overlay.Dispose();
        base.OnDeactivate();
    }

    private async Task TakePicture()
    {
        // One picture at a time: ignores the shutter during a capture and while a preview is open.
        if (_capturing || _shot is not null)
            return;

        // Taken before the first wait, so that it belongs to the opening in which the shutter was
        // pressed.
        CancellationToken alive = AliveToken;
        _capturing = true;
        PixelBlock? shot = await ScreenshotModeManager.Instance.CaptureWithoutUIAsync();
        UiSprite? preview = shot is null ? null : await Work.Run(() => UiSprite.Decode(shot.ToJpeg()));
        if (alive.IsCancellationRequested)
            return;

        _capturing = false;
        // If the capture gave nothing, both values are null and the preview stays closed.
        ShowPreview(shot, preview);
    }

    private async Task SavePicture()
    {
        if (_shot is not { } shot)
            return;

        // If saving fails, keep the picture, so that the player can free disk space and try again.
        CancellationToken alive = AliveToken;
        // Prevents a second save of the same picture while this one runs.
        view.PhotoPreviewSaveButton.IsEnabled = false;
        bool isSaved = await ScreenshotSaver.SaveAndNotifyAsync(shot);
        if (alive.IsCancellationRequested)
            return;

        view.PhotoPreviewSaveButton.IsEnabled = true;
        // Cancel still works during a save, so the player may have taken another picture by now;
        // that one must stay open.
        if (isSaved && _shot == shot)
            ShowPreview(null, null);
    }

    /// <summary>Shows a picture in the preview and stops the camera. Null closes the preview, and the camera can move again.</summary>
    private void ShowPreview(PixelBlock? shot, UiSprite? preview)
    {
        _shot = shot;
        view.PhotoPreviewImage.Sprite = preview;
        view.PhotoPreviewOverlay.IsVisible = shot is not null;
        if (shot is null)
        {
            _camera.RemoveLockInput(this);
            return;
        }

        (view.PhotoPreviewImage.Width, view.PhotoPreviewImage.Height) = (shot.Size.X, shot.Size.Y);
        // The lock is held under this component, so RemoveLockInput must pass the same object.
        _camera.AddLockInput(this);
    }

    private void OnScenePressed(object? sender, PointerPressedEventArgs e)
    {
        if (e.Properties.IsLeftButtonPressed)
            FocusAt(e.GetPosition(view.root));
    }

    private void FocusAt(Point position)
    {
        // The overlay expects pixels from the lower left, hence the conversion. With depth of
        // field off, no marker appears.
        if (!_overlay.Tune.FocusAtScreenPoint(UDocUIUtil.PanelToScreen(view.root, position)))
            return;

        Control marker = view.PhotoFocusMarker;
        Point middle = view.root.TranslatePoint(position, (Control)marker.Parent!) ?? position;
        // The margin places the upper left corner, so half the size is subtracted: a marker 40
        // wide at x = 500 starts at 480.
        marker.Margin = new Thickness(middle.X - marker.Width / 2, middle.Y - marker.Height / 2, 0, 0);
        marker.IsVisible = true;
        // Stops the timer of an earlier tap, which would hide the new marker too soon.
        _focusMarkerHide?.Pause();
        _focusMarkerHide = marker.After(FocusMarkerHoldMs, () => marker.IsVisible = false);
    }
}
