using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Touch support for screens over the scene: gestures and controls for the free camera, and the switch of the layout.</summary>
public sealed class MobileSceneChrome : IDisposable
{
    private FreeCamera? _camera;
    private bool _touchDriving;

    public MobileSceneChrome(Control root, Control sceneView, Control cluster, Toggle layoutToggle)
    {
        Controls = new MobileCameraControls(cluster, Input);
        Gestures = new MobileSceneGestures(sceneView, Input);
        Layout = new MobileLayoutSwitch(root, layoutToggle) { onChanged = FollowLayout };
    }

    public TouchCameraInput Input { get; } = new();
    public MobileCameraControls Controls { get; }
    public MobileSceneGestures Gestures { get; }
    public MobileLayoutSwitch Layout { get; }
    public bool IsMobile => Layout.IsMobile;

    /// <summary>Called instead of the default behaviour when the layout is set.</summary>
    public Action<bool>? onLayoutChanged { get; set; }

    public void Init()
    {
        Layout.Init();
        FollowLayout(IsMobile);
    }

    public void SetCamera(FreeCamera? camera)
    {
        _camera?.touchInput = null;
        _camera = camera;
        Controls.SetCamera(camera);
        Gestures.SetCamera(camera);
        SetTouchDriving(_touchDriving);
    }

    public void SetActive(bool gestures, bool controls)
    {
        Gestures.SetActive(gestures);
        Controls.SetActive(controls);
        SetTouchDriving(controls);
    }

    /// <summary>Switches the camera from keyboard and mouse to touch input, or back.</summary>
    public void SetTouchDriving(bool driving)
    {
        _touchDriving = driving;
        _camera?.touchInput = driving ? Input : null;
        if (!driving)
            Input.Reset();
    }

    public void BindL10n() => Controls.BindL10n();

    public void Tick() => Controls.Tick();

    public void Attach()
    {
        Layout.Attach();
        Controls.Attach();
        Gestures.Attach();
    }

    public void Detach()
    {
        Layout.Detach();
        Controls.Detach();
        Gestures.Detach();
    }

    public void Dispose()
    {
        SetCamera(null);
        Controls.Dispose();
        onLayoutChanged = null;
    }

    private void FollowLayout(bool mobile)
    {
        if (onLayoutChanged is not null)
            onLayoutChanged(mobile);
        else
            SetActive(mobile, mobile);
    }
}
