/*
 * Runs the mod list: search, ticks for deletion, details of one package, and deletion after a
 * confirmation. Ticks and the shown package are kept as names, not objects, so they survive a
 * reload of the list. RefreshPackages reloads the packages and applies the search, then calls
 * Refresh, which redraws rows, toolbar and details from the current state. While _isDeleting is
 * set, ticking and deleting are disabled and the close button does nothing.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>List of packages with search and selection, and the details of the clicked one.</summary>
public sealed class ModHubXmlComponent : UIChildComponent<ModHubXmlCtrl, ModHub_ViewBinding>
{
    /// <summary>The confirmation of a deletion names up to this many packages, and counts the rest.</summary>
    private const int MaxNamed = 3;

    /// <summary>
    /// Tick adds only removable packages, and RefreshPackages drops the names of packages that are
    /// gone.
    /// </summary>
    private readonly HashSet<string> _selectedPackageNames = [];
    /// <summary>
    /// _displayList is the part of _allPackages that matches the search. Row indexes refer to it,
    /// not to _allPackages.
    /// </summary>
    private List<IModPackageView> _allPackages = [], _displayList = [];
    /// <summary>
    /// Stays set when the search hides the package, so its details remain. If the package itself is
    /// gone, ShownPackage is null and the hint takes their place.
    /// </summary>
    private string? _shownPackageName;
    private bool _isDeleting;

    private List<IModPackageView> Ticked => _allPackages.FindAll(IsTicked);
    private IModPackageView? ShownPackage => _allPackages.Find(package => package.PackageName == _shownPackageName);

    /// <summary>
    /// Five packages give three titles and " +2"; three packages give just their titles.
    /// </summary>
    public static string BuildPackageSummary(IReadOnlyList<IModPackageView> packages) =>
        LocalizationManager.List(packages.Take(MaxNamed).Select(PackageViews.Title)) + (packages.Count > MaxNamed ? $" +{packages.Count - MaxNamed}" : "");

    public override void OnActivate()
    {
        view.ModList.MakeRow = MakeModItem;
        view.ModList.BindRow = BindModItem;
        view.SearchField.Changed += _ => RefreshPackages();
        view.CloseButton.Click += (_, _) => Close();
        // Ticks only what the search shows, whereas clearing also unticks hidden packages.
        view.SelectAllButton.Click += (_, _) => Tick(_displayList, isTicked: true);
        view.ClearSelectionButton.Click += (_, _) => Tick(_allPackages, isTicked: false);
        view.BatchDeleteButton.Click += (_, _) => ShowDeleteConfirmation(Ticked);
        view.DeleteButton.Click += (_, _) => ShowDeleteConfirmation([ShownPackage!]);
    }

    public override void BindL10n()
    {
        // The path can contain the name of the user's account, so it is redacted before it is
        // shown.
        view.TipLabel.Text = ScreenshotSaver.RedactUserName(LocalizationManager.Format("ModTip", Path.Combine(GamePaths.Mods, ResourceConsts.INSTALLS_DIR)));
        RefreshPackages();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        AssetBundleManager packages = AssetBundleManager.Instance;
        Listen(() => packages.OnPackageInstalled += OnPackageInstalled, () => packages.OnPackageInstalled -= OnPackageInstalled);
    }

    /// <summary>Refreshes one frame later: until then, packages that depend on the installed one may still have their old state.</summary>
    private void OnPackageInstalled(IModPackageView package) => view.ModList.After(0, RefreshPackages);

    private void Close()
    {
        if (!_isDeleting)
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.MOD_HUB);
    }

    private bool IsTicked(IModPackageView package) => _selectedPackageNames.Contains(package.PackageName);

    private void Tick(IEnumerable<IModPackageView> packages, bool isTicked)
    {
        // Packages that cannot be removed are left out here, so a select-all cannot put the game's
        // own packages up for deletion.
        IEnumerable<string> names = packages.Where(static package => package.Origin.CanRemove).Select(static package => package.PackageName);
        if (isTicked)
            _selectedPackageNames.UnionWith(names);
        else
            _selectedPackageNames.ExceptWith(names);
        Refresh();
    }

    private void RefreshPackages()
    {
        _allPackages = PackageViews.All();
        // Without this, a package that was deleted and later installed again under the same name
        // would come back ticked.
        _selectedPackageNames.IntersectWith(_allPackages.Select(static package => package.PackageName));
        view.ModList.ItemsSource = null;
        view.ModList.ItemsSource = _displayList = _allPackages.FindAll(package => package.Matches(view.SearchField.Value));
        Refresh();
    }

    private void Refresh()
    {
        view.ModList.RefreshRows();
        UpdateSelectionToolbar();
        ShowDetail(ShownPackage);
    }

    /// <summary>Updates the buttons and the number of selected packages, which includes those that the search hides.</summary>
    private void UpdateSelectionToolbar()
    {
        int ticked = Ticked.Count;
        view.SelectionCountLabel.Text = $"{ticked} / {_allPackages.Count(static package => package.Origin.CanRemove)}";
        // Enabled only if a click would change something: at least one displayed package must be
        // removable and not yet ticked.
        view.SelectAllButton.IsEnabled = !_isDeleting && _displayList.Exists(package => package.Origin.CanRemove && !IsTicked(package));
        view.ClearSelectionButton.IsEnabled = view.BatchDeleteButton.IsEnabled = !_isDeleting && ticked > 0;
        view.BatchDeleteButton.Content = LocalizationManager.Get("Delete") + (ticked > 0 ? $" ({ticked})" : "");
    }

    private void ShowDetail(IModPackageView? package)
    {
        view.DetailContent.IsVisible = package is not null;
        view.DetailHintLabel.IsVisible = package is null;
        if (package is null)
            return;

        view.ModNameLabel.Text = package.Title();
        view.DescriptionLabel.Text = package.Description();
        view.DeleteButton.IsEnabled = !_isDeleting && package.Origin.CanRemove;
        // Hides the parent of an empty label as well, so that anything placed beside the text
        // disappears with it.
        foreach ((TextBlock label, string text) in new[] { (view.AuthorLabel, package.Metadata.author), (view.SupportLabel, package.Support()), (view.MetaLabel, package.Meta()),
            (view.ErrorsLabel, package.Errors()) })
            (label.Text, ((Control)label.Parent!).IsVisible) = (text, text.Length > 0);
    }

    private Control MakeModItem()
    {
        // A row can be bound to another package later. The handlers therefore read row.Tag when
        // they run instead of capturing a package.
        Control row = RootUI.GetTemplate("tpl-mod-item")!.Clone();
        row.Part<Toggle>("mod-item-select").Changed += isTicked => Tick([(IModPackageView)row.Tag!], isTicked);
        UDocUIUtil.OnClick(row, () =>
        {
            _shownPackageName = ((IModPackageView)row.Tag!).PackageName;
            Refresh();
        });
        return row;
    }

    private void BindModItem(Control row, int index)
    {
        IModPackageView package = _displayList[index];
        row.Tag = package;
        row.Classes.Set("mh-item--fixed", !package.Origin.CanRemove);
        row.Classes.Set("g-selected", package.PackageName == _shownPackageName);
        Toggle tick = row.Part<Toggle>("mod-item-select");
        // A Changed event here would call Tick and so Refresh, in the middle of binding a row.
        tick.SetQuietly(IsTicked(package));
        tick.IsEnabled = !_isDeleting && package.Origin.CanRemove;

        // Hide the checkbox, which selects for deletion, for the game's own
        // packages. An unchecked box would look as if the package were disabled.
        tick.Opacity = package.Origin.CanRemove ? 1 : 0;
        row.Part<TextBlock>("mod-item-name").Text = package.Title();
        row.Part<TextBlock>("mod-item-author").Text = package.Metadata.author;
        // Unmet dependencies also raise the warning, even if no error is recorded for the package.
        row.Part<Control>("mod-item-warning").IsVisible = !package.IsResolved || package.Errors().Length > 0;
    }

    /// <summary>
    /// The list is fixed when the dialog opens: Ticked builds a new list on each call, so later
    /// ticks do not change what the player confirms.
    /// </summary>
    private void ShowDeleteConfirmation(List<IModPackageView> packages) =>
        GameDialog.Ask(LocalizationManager.Format("ModDeleteConfirm", BuildPackageSummary(packages)), () => DeletePackagesAsync(packages).Forget("Deleting mods"), AliveToken);

    private async Task DeletePackagesAsync(List<IModPackageView> packages)
    {
        // Set before Refresh, which reads it to disable the controls.
        _isDeleting = true;
        Refresh();
        try
        {
            await ModRemoval.DeletePackagesAsync(packages);
        }
        finally
        {
            // The screen may be gone when the deletion ends, and its view must then be left alone.
            // After a failure this still runs, so the controls are enabled again and the list
            // shows what is left.
            if (IsAlive)
            {
                _isDeleting = false;
                RefreshPackages();
            }
        }
    }
}
