using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Reports the packages that are new, and those that cannot be used or get in each other's way.</summary>
public sealed class ModInstalledXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "modinstalled_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(ModInstalledPanel_ViewBinding);

    public override void OnActivate() => AddChild<ModInstalledXmlComponent>();

    /// <summary>Opens it if the player has to read what became of his files.</summary>
    public static void ShowNews()
    {
        if (InstallReports.All.Count > 0)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL);
    }
}

public sealed class ModInstalledPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public VirtualizedList ModList = null!;
}
