namespace Vantrel.Core;

/// <summary>Tells the player when a package has been installed, or could not be.</summary>
public sealed class GameMainInstallUIComponent : GameMainUIComponent
{
    public override void AddListeners()
    {
        AssetBundleManager packages = AssetBundleManager.Instance;
        Hear(() => packages.OnPackageInstalled += OnInstalled, () => packages.OnPackageInstalled -= OnInstalled);
        Hear(() => packages.OnPackageInstallFailed += OnInstallFailed, () => packages.OnPackageInstallFailed -= OnInstallFailed);
    }

    private static void OnInstalled(IModPackageView package)
    {
        GameDialog.ShowToast(LocalizationManager.Format("PackageInstalled", package.GetDisplayName(LocalizationManager.lang)));
        if (InstallNews.All.Count > 0)
            ShowNews();
    }

    private static void OnInstallFailed(IModPackageView package) => ShowNews();

    private static void ShowNews() => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL);
}
