using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen over the free camera: its key hints, or touch controls.</summary>
public sealed class FreeCameraXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "freecamerapanel_ui.udoc";
    public override int GetUIOrder() => 1;
    public override Type GetViewType() => typeof(FreeCameraPanel_ViewBinding);
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate() => AddChild<FreeCameraSceneInputComponent>();
}

/// <summary>Connects the free camera to the touch controls. The screen is only hidden when it closes, and may get another camera each time.</summary>
public sealed class FreeCameraSceneInputComponent : UIChildComponent<FreeCameraXmlCtrl, FreeCameraPanel_ViewBinding>, IUpdatable
{
    private MobileSceneChrome _chrome = null!;
    private Control _keys = null!;

    public override void OnActivate()
    {
        _chrome = new MobileSceneChrome(view.root, view.SceneView, UDocUIUtil.SharedTemplate("MobileCameraCluster").CloneInto(view.MobileCameraCluster), view.MobileModeToggle);
        _keys = UDocUIUtil.SharedTemplate("FreeCameraKeys").CloneInto(view.Keys);
    }

    public override void BindL10n() => _chrome.BindL10n();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_chrome.Attach, _chrome.Detach);
    }

    public override void OnShown()
    {
        _chrome.SetCamera((BaseInitSystem.MainPlayer as FreeCameraInitSystem)?.CameraController);
        _chrome.Init();

        // Update the key hints, as the key bindings may have changed since the screen was last open.
        FreeCameraKeys.Show(_keys);
    }

    public override void OnHidden() => _chrome.SetCamera(null);

    public void Update(float dt) => _chrome.Tick();

    public override void OnDeactivate()
    {
        _chrome.Dispose();
        (_chrome, _keys) = (null!, null!);
        base.OnDeactivate();
    }
}

public sealed class FreeCameraPanel_ViewBinding : UdocUIViewResource
{
    public Control SceneView = null!;
    public Panel MobileCameraCluster = null!;
    public Toggle MobileModeToggle = null!;
    public Panel Keys = null!;
}
