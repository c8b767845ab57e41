using System.Text.RegularExpressions;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The list of that report. It follows what is installed while it is open.</summary>
public sealed partial class ModInstalledXmlComponent : UIChildComponent
{
    private List<IModPackageView> _displayList = [];
    private AssetBundleManager _packages = null!;
    private ModErrorMgr _errors = null!;

    private ModInstalledPanel_ViewBinding view => (ModInstalledPanel_ViewBinding)RootUI.ViewResource;

    public override void OnActivate()
    {
        view.ModList.MakeRow = RootUI.GetTemplate("tpl-mod-installed-item")!.Clone;
        view.ModList.BindRow = BindRow;
        view.CloseButton.Click += static (_, _) => Close();
    }

    public override void BindL10n() => RefreshPackages();

    /// <summary>Also if it is open already: another package may have failed.</summary>
    public override void OnShown() => RefreshPackages();

    public override void AddListeners()
    {
        base.AddListeners();
        (_packages, _errors) = (AssetBundleManager.Instance, ModErrorMgr.Instance);
        Hear(() => _packages.OnPackageInstalled += OnPackageInstalled, () => _packages.OnPackageInstalled -= OnPackageInstalled);
        Hear(_errors.OnErrorsChanged, RefreshPackages);
    }

    /// <summary>Packages are new until the player has read about them.</summary>
    private static void Close()
    {
        AssetSys.Packages?.ClearNewlyInstalled();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_INSTALLED_PANEL);
    }

    /// <summary>Null if all is well.</summary>
    private static string? GetProblem(IModPackageView package) =>
        package.UnresolvedInfo is not null ? GuidParen().Replace(package.Meta(), "")
        : ModErrorMgr.Instance.GetErrors(package.Metadata.guid).OfType<BundleNameCollisionError>().FirstOrDefault() is { } collision
            ? LocalizationManager.Format("PackageBundleCollision", PackageViews.TitleOf(collision.OwnerGuid) ?? collision.OwnerName)
        : package.Errors() is { Length: > 0 } errors ? errors : null;

    [GeneratedRegex(@"\s*\([0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12}\)")]
    private static partial Regex GuidParen();

    private void RefreshPackages()
    {
        view.ModList.ItemsSource = null;
        view.ModList.ItemsSource = _displayList =
        [
            .. AssetBundleManager.GetNewlyInstalledPackageInfo()
                .Concat(AssetBundleManager.GetPackageInfos(isResolvedPackage: false))
                .Concat(AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Where(static package => GetProblem(package) is not null))
                .DistinctBy(static package => package.PackageName)
        ];
    }

    /// <summary>Others may have waited for it. What they are now is known a frame later.</summary>
    private void OnPackageInstalled(IModPackageView package) => view.ModList.After(0, RefreshPackages);

    private void BindRow(Control row, int index)
    {
        IModPackageView package = _displayList[index];
        string? problem = GetProblem(package);
        row.Classes.Set("mi-item--error", problem is not null);
        UDocUIUtil.FindElement<TextBlock>(row, "mi-item-name")!.Text = package.Title();
        UDocUIUtil.FindElement<TextBlock>(row, "mi-item-author")!.Text = package.Metadata.author;
        UDocUIUtil.FindElement<TextBlock>(row, "mi-item-desc")!.Text = problem ?? package.Description();
    }
}
