/*
 * Reacts to the two install events of AssetBundleManager. A success shows a toast with the
 * package's name in the current language and then calls ShowNews; a failure opens the panel of
 * installed mods instead.
 */
namespace Vantrel.Core;

/// <summary>Tells the player when a package has been installed, or could not be.</summary>
public sealed class GameMainInstallUIComponent : GameMainUIComponent
{
    public override void AddListeners()
    {
        // Kept in a local so that both lambdas of a pair use the same object; removal then reaches
        // the manager that was subscribed to.
        AssetBundleManager packages = AssetBundleManager.Instance;
        Listen(() => packages.OnPackageInstalled += OnInstalled, () => packages.OnPackageInstalled -= OnInstalled);
        Listen(() => packages.OnPackageInstallFailed += OnInstallFailed, () => packages.OnPackageInstallFailed -= OnInstallFailed);
    }

    private static void OnInstalled(IModPackageView package)
    {
        GameDialog.ShowToast(LocalizationManager.Format("PackageInstalled", package.GetDisplayName(LocalizationManager.lang)));
        ModInstalledXmlCtrl.ShowNews();
    }

    private static void OnInstallFailed(IModPackageView package) => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL);
}
