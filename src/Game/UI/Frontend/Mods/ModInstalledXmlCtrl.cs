using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Installation report: new packages, and those with errors or conflicts.</summary>
public sealed class ModInstalledXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "modinstalled_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(ModInstalledPanel_ViewBinding);

    public override void OnActivate() => AddChild<ModInstalledXmlComponent>();

    /// <summary>Opens the report if there are messages about the player's files.</summary>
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
