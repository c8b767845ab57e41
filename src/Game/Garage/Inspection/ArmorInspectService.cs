using Vantrel.RPNCore;

namespace Vantrel.Core;

/// <summary>Starts and ends the armour inspection of a vehicle: the overlay on a camera's picture, and the screen beside it.</summary>
public static class ArmorInspectService
{
    private const string InspectorTemplate = "armorinspector.prefab";

    private static ArmorInspector? _inspector;
    private static ArmorXmlCtrl? _panel;
    private static bool _isLoading;

    /// <summary>Whether an inspection is open.</summary>
    public static PropValue<bool> IsActive { get; } = new(false);

    public static BaseInitSystem? Vehicle => _inspector?.Vehicle;

    public static void Begin(BaseInitSystem? vehicle, Camera? baseCamera) => BeginAsync(vehicle, baseCamera).Forget("Inspecting the armour");

    /// <summary>Begins the inspection of a vehicle, unless another inspection is running or being loaded.</summary>
    public static async Task BeginAsync(BaseInitSystem? vehicle, Camera? baseCamera)
    {
        if (!vehicle.Exists() || !baseCamera.Exists() || IsActive.Get() || _isLoading)
            return;

        if ((_inspector ??= await CreateInspectorAsync()) is not { } inspector || !vehicle.Exists() || !baseCamera.Exists() || IsActive.Get())
            return;

        inspector.Bind(baseCamera);
        inspector.BeginInspect(vehicle);
        IsActive.Set(true);
        UDocUIManager.Instance.ShowGameComponentUI<ArmorXmlCtrl>(UDocUIEnum.ARMOR_PANEL, panel => panel.InitResources(baseCamera, inspector.SimulateFireState, vehicle));
    }

    public static void End()
    {
        if (!IsActive.Get())
            return;

        IsActive.Set(false);
        ClosePanel();
        _inspector?.EndInspect();
    }

    /// <summary>Passes the ray of a tap into the scene to the armour screen, during an inspection.</summary>
    public static void TapRay(Ray ray)
    {
        if (IsActive.Get())
            _panel?.HandleTapRay(ray);
    }

    public static void AttachPanel(ArmorXmlCtrl panel) => _panel = panel;

    public static void DetachPanel(ArmorXmlCtrl panel)
    {
        if (_panel == panel)
            _panel = null;
        HandlePanelClosed();
    }

    /// <summary>Ends the inspection, however its screen was closed.</summary>
    public static void HandlePanelClosed()
    {
        if (!IsActive.Get())
            return;

        IsActive.Set(false);
        _inspector?.EndInspect();
    }

    /// <summary>Ends the inspection, since the inspector was removed with its scene.</summary>
    public static void HandleInspectorDestroyed(ArmorInspector inspector)
    {
        if (inspector != _inspector)
            return;

        _inspector = null;
        End();
    }

    private static async Task<ArmorInspector?> CreateInspectorAsync()
    {
        _isLoading = true;
        try
        {
            SceneObject? made = await SimpleResourceManager.Instance.InstantiateSceneScopedAsync(InspectorTemplate, Vector3.Zero, Quaternion.Identity);
            if (made is null)
                GameLog.Error(LogModule.System, "ArmorInspectService: armor inspector prefab failed to load");
            return made?.Get<ArmorInspector>();
        }
        finally
        {
            _isLoading = false;
        }
    }

    private static void ClosePanel()
    {
        if (UDocUIManager.IsValid)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.ARMOR_PANEL);
    }
}
