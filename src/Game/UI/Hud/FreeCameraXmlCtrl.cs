using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tells the player how to fly the free camera, or lets fingers do it.</summary>
public sealed class FreeCameraXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "freecamerapanel_ui.udoc";
    public override int GetUIOrder() => 1;
    public override Type GetViewType() => typeof(FreeCameraPanel_ViewBinding);
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate() => AddChild<FreeCameraSceneInputComponent>();

    /// <summary>The player may have chosen other keys since the last time.</summary>
    public override void OnShown()
    {
        base.OnShown();
        var view = (FreeCameraPanel_ViewBinding)ViewResource;
        InputActionManager actions = InputActionManager.Instance;
        Show(view.MoveKey, actions.gameControl.FreeCamera.Move);
        Show(view.HeightKey, actions.gameControl.FreeCamera.ChangeHeight);
        Show(view.FastKey, actions.menuControl.Menu.LeftShift);
        Show(view.LookKey, actions.gameControl.Ground.LockTurret);
    }

    /// <summary>What the device in the player's hands cannot do is not mentioned.</summary>
    private static void Show(TextBlock key, InputAction action)
    {
        key.Text = action.GetCertainDisplayString();
        ((Control)key.Parent!).IsVisible = key.Text.Length > 0;
    }
}

/// <summary>Hands the free camera to the fingers. The screen is kept, and each time it opens the camera may be another one.</summary>
public sealed class FreeCameraSceneInputComponent : UIChildComponent, IUpdatable
{
    private MobileSceneChrome _chrome = null!;

    public override void OnActivate()
    {
        var view = (FreeCameraPanel_ViewBinding)RootUI.ViewResource;
        _chrome = new MobileSceneChrome(view.root, view.SceneView, view.MobileCameraCluster, view.MobileModeToggle);
    }

    public override void BindL10n() => _chrome.BindL10n();

    public override void AddListeners()
    {
        base.AddListeners();
        _chrome.Attach();
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _chrome.Detach();
    }

    public override void OnShown()
    {
        _chrome.SetCamera((BaseInitSystem.MainPlayer as FreeCameraInitSystem)?.CameraController);
        _chrome.Init();
    }

    public override void OnHidden() => _chrome.SetCamera(null);

    public void Update(float dt) => _chrome.Tick();

    public override void OnDeactivate()
    {
        _chrome.Dispose();
        _chrome = null!;
        base.OnDeactivate();
    }
}

public sealed class FreeCameraPanel_ViewBinding : UdocUIViewResource
{
    public Control SceneView = null!;
    public Control MobileCameraCluster = null!;
    public Toggle MobileModeToggle = null!;
    public TextBlock MoveKey = null!;
    public TextBlock HeightKey = null!;
    public TextBlock FastKey = null!;
    public TextBlock LookKey = null!;
}
