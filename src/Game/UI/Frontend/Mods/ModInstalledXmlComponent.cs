/*
 * Builds the installation report from four sources, in this order: messages about files, newly
 * installed packages, packages with unmet dependencies, and resolved packages with a problem.
 * RefreshPackages turns them into News entries, which BindRow writes into the rows. It runs for a
 * new language, on showing, after an installation and when the errors change. Closing the report
 * clears the messages and the list of new packages.
 */
using System.Text.RegularExpressions;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>List of the installation report. Updated while packages are being installed.</summary>
public sealed partial class ModInstalledXmlComponent : UIChildComponent<ModInstalledXmlCtrl, ModInstalledPanel_ViewBinding>
{
    /// <summary>
    /// BindRow looks up rows by index here, so this list is replaced together with ItemsSource.
    /// </summary>
    private List<News> _displayList = [];
    /// <summary>
    /// Both managers are kept in fields so that unsubscribing reaches the same instance as
    /// subscribing.
    /// </summary>
    private AssetBundleManager _packages = null!;
    private ModErrorMgr _errors = null!;

    public override void OnActivate()
    {
        // The template is looked up once; the list then calls its Clone for each row it makes.
        view.ModList.MakeRow = RootUI.GetTemplate("tpl-mod-installed-item")!.Clone;
        view.ModList.BindRow = BindRow;
        view.CloseButton.Click += static (_, _) => Close();
    }

    public override void BindL10n() => RefreshPackages();

    /// <summary>Refreshes the report even if it is already open: another package may have failed.</summary>
    public override void OnShown() => RefreshPackages();

    public override void AddListeners()
    {
        base.AddListeners();
        (_packages, _errors) = (AssetBundleManager.Instance, ModErrorMgr.Instance);
        Listen(() => _packages.OnPackageInstalled += OnPackageInstalled, () => _packages.OnPackageInstalled -= OnPackageInstalled);
        Listen(_errors.OnErrorsChanged, RefreshPackages);
    }

    /// <summary>Marks all packages as seen.</summary>
    private static void Close()
    {
        AssetSys.Packages?.ClearNewlyInstalled();
        InstallReports.Clear();
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_INSTALLED_PANEL);
    }

    /// <summary>Describes the package's errors or its unmet dependency; empty if there is no problem.</summary>
    private static string GetProblem(IModPackageView package) => package.UnresolvedInfo is null ? package.Errors() : GuidParen().Replace(package.Meta(), "");

    /// <summary>
    /// Matches a GUID in parentheses and the space before it, so "Core
    /// (01234567-89ab-cdef-0123-456789abcdef)" becomes "Core".
    /// </summary>
    [GeneratedRegex(@"\s*\([0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12}\)")]
    private static partial Regex GuidParen();

    /// <summary>
    /// A problem takes the place of the description and marks the entry as an error.
    /// </summary>
    private static News Describe(IModPackageView package) =>
        GetProblem(package) is { Length: > 0 } problem ? new News(package.Title(), package.Metadata.author, problem, true) : new News(package.Title(), package.Metadata.author, package.Description(), false);

    /// <summary>
    /// If no package has the name in Place, the last part of the path is the title: "Mods/tank.zip"
    /// gives "tank.zip".
    /// </summary>
    private static News Describe(InstallNotice notice) =>
        new(PackageViews.All().Find(package => package.PackageName == notice.Place)?.Title() ?? Path.GetFileName(notice.Place), "", notice.Text(), notice.IsProblem);

    private void RefreshPackages()
    {
        view.ModList.ItemsSource = null;
        // DistinctBy keeps the first occurrence, so a new package with an error is listed once,
        // among the new ones.
        view.ModList.ItemsSource = _displayList =
        [
            .. InstallReports.All.Select(Describe),
            .. AssetBundleManager.GetNewlyInstalledPackageInfo()
                .Concat(AssetBundleManager.GetPackageInfos(isResolvedPackage: false))
                .Concat(AssetBundleManager.GetPackageInfos(isResolvedPackage: true).Where(static package => GetProblem(package).Length > 0))
                .DistinctBy(static package => package.PackageName).Select(Describe)
        ];
    }

    /// <summary>Refreshes one frame later: until then, packages that depend on the installed one may still have their old state.</summary>
    private void OnPackageInstalled(IModPackageView package) => view.ModList.After(0, RefreshPackages);

    private void BindRow(Control row, int index)
    {
        News news = _displayList[index];
        // Sets or removes the class, so a reused row does not keep the error style of its previous
        // entry.
        row.Classes.Set("mi-item--error", news.IsProblem);
        row.Part<TextBlock>("mi-item-name").Text = news.Title;
        row.Part<TextBlock>("mi-item-author").Text = news.Author;
        row.Part<TextBlock>("mi-item-desc").Text = news.Text;
    }

    private sealed record News(string Title, string Author, string Text, bool IsProblem);
}
