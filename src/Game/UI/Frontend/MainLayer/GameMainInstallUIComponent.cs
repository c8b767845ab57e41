namespace Vantrel.Core;

/// <summary>Tells the player when a package has been installed.</summary>
public sealed class GameMainInstallUIComponent : GameMainUIComponent
{
    private const float NoticeMilliseconds = 2000;

    private PackageRegistry? _packages;

    public override void AddListeners()
    {
        _packages = AssetSystemEntry.Instance?.Packages;
        if (_packages is not null)
            _packages.PackageInstalled += OnInstalled;
    }

    public override void RemoveListeners()
    {
        if (_packages is not null)
            _packages.PackageInstalled -= OnInstalled;
        _packages = null;
    }

    private static void OnInstalled(ResolvedPackage package) =>
        GameDialog.ShowToast(string.Format(LocalizationManager.Get("PackageInstalled"), package.GetDisplayName(LocalizationManager.lang)), NoticeMilliseconds);
}
