using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Base of the large editors' screens: a scene view with touch controls, and a context menu.</summary>
public abstract class WorkshopUICtrl : UIGameComponent, IUpdatable
{
    /// <summary>Touch controls and gestures of the scene view; null until the screen is loaded.</summary>
    public MobileSceneChrome Chrome { get; private set; } = null!;
    public UIContextMenu ContextMenu { get; private set; } = null!;

    public bool IsMobileMode => Chrome.IsMobile;

    public void SetMobileMode(bool mobile) => Chrome.Layout.Set(mobile);

    public override void OnActivate()
    {
        base.OnActivate();
        Control root = ViewResource.root;
        ContextMenu = UIContextMenu.Create((Panel)root, key => GetTemplate(key) ?? UDocUIUtil.SharedTemplate(key));
        Panel cluster = root.Part<Panel>("gen_MobileCameraCluster");
        Chrome = new MobileSceneChrome(root, root.Part<Control>("gen_SceneView"), UDocUIUtil.SharedTemplate("MobileCameraCluster").CloneInto(cluster), root.Part<Toggle>("gen_MobileModeToggle"));
        Chrome.Init();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(Chrome.Attach, Chrome.Detach);
        Listen(LocalizationManager.onLangLoaded, Chrome.BindL10n);
        Chrome.BindL10n();
    }

    public virtual void Update(float dt) => Chrome.Tick();

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Chrome.Dispose();
        ContextMenu?.Dispose();
    }
}
