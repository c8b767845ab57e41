namespace Vantrel.Core;

/// <summary>Tells the player when a package has been installed, or could not be.</summary>
public sealed class GameMainInstallUIComponent : GameMainUIComponent
{
    private const float NoticeMilliseconds = 2000;

    private AssetBundleManager _packages = null!;

    public override void AddListeners()
    {
        _packages = AssetBundleManager.Instance;
        _packages.OnPackageInstalled += OnInstalled;
        _packages.OnPackageInstallFailed += OnInstallFailed;
    }

    public override void RemoveListeners()
    {
        _packages.OnPackageInstalled -= OnInstalled;
        _packages.OnPackageInstallFailed -= OnInstallFailed;
        _packages = null!;
    }

    private static void OnInstalled(IModPackageView package) =>
        GameDialog.ShowToast(string.Format(LocalizationManager.Get("PackageInstalled"), package.GetDisplayName(LocalizationManager.lang)), NoticeMilliseconds);

    private static void OnInstallFailed(IModPackageView package) => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL);
}
