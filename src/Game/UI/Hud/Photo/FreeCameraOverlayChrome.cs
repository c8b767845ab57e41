using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Shared by photo mode and the play field editor: touch controls, and the card for lens, look and weather with its button.</summary>
public sealed class FreeCameraOverlayChrome : IDisposable
{
    private readonly Control _tuneCard;
    private readonly Button _tuneButton;

    /// <param name="cameraCluster">Empty panel as large as the screen, to be filled with the touch controls. Needs the styles of
    /// "Touch.axaml".</param>
    /// <param name="tuneCard">Empty panel for the card. Hidden until the button is pressed.</param>
    public FreeCameraOverlayChrome(Control root, Control sceneView, Panel cameraCluster, Toggle layoutToggle, Panel tuneCard, Button tuneButton)
    {
        (_tuneCard, _tuneButton) = (tuneCard, tuneButton);
        Scene = new MobileSceneChrome(root, sceneView, UDocUIUtil.SharedTemplate("MobileCameraCluster").CloneInto(cameraCluster), layoutToggle);
        Tune = new FreeCameraTuneControls(UDocUIUtil.SharedTemplate("CameraTuneCard").CloneInto(tuneCard));
        SetTuneCardVisible(false);
    }

    public MobileSceneChrome Scene { get; }
    public FreeCameraTuneControls Tune { get; }

    public void SetCamera(FreeCamera camera)
    {
        Scene.SetCamera(camera);
        Tune.SetCamera(camera);
    }

    public void Init() => Scene.Init();

    public void BindL10n()
    {
        Scene.BindL10n();
        Tune.BindL10n();
        _tuneButton.Content = LocalizationManager.Get("Camera");
    }

    public void Attach()
    {
        Scene.Attach();
        Tune.Attach();
        _tuneButton.Click += OnTuneClicked;
    }

    /// <summary>Call this once a frame.</summary>
    public void Tick() => Scene.Tick();

    public void Detach()
    {
        _tuneButton.Click -= OnTuneClicked;
        Scene.Detach();
        Tune.Detach();
    }

    public void Dispose()
    {
        Scene.Dispose();
        Tune.Dispose();
    }

    public void SetTuneCardVisible(bool isVisible)
    {
        _tuneCard.IsVisible = isVisible;
        _tuneButton.Classes.Set("g-selected", isVisible);
    }

    private void OnTuneClicked(object? sender, RoutedEventArgs e) => SetTuneCardVisible(!_tuneCard.IsVisible);
}
