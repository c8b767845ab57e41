/*
 * Lists mod packages with a search field, a detail pane and a delete button. A change of the
 * search text runs ApplyFilter, which replaces _packages and the source of the list; the list
 * makes its rows with MakeCell and fills them with ConfigureCell. A click on a row leads to
 * ShowDetail, which sets _curPackageInfo, the package that the delete button hands to Uninstall.
 */
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Small package list for canvas screens. Packages with unmet dependencies are red, all others green.</summary>
public sealed class ModHubUIManager : MenuWidget
{
    private List<IModPackageView> _packages = [];
    private IModPackageView? _curPackageInfo;

    private VirtualizedList Scroller => this.Part<VirtualizedList>("scroller");

    protected override void AddListeners()
    {
        Scroller.MakeRow = MakeCell;
        Scroller.BindRow = (cell, index) => ConfigureCell(cell, _packages[index]);
        this.Part<TextField>("searchField").Changed += ApplyFilter;
        this.Part<Button>("deleteModBtn").Click += OnDeleteClicked;
        ApplyFilter("");
        ShowDetail(null);
    }

    protected override void RemoveListeners()
    {
        this.Part<TextField>("searchField").Changed -= ApplyFilter;
        this.Part<Button>("deleteModBtn").Click -= OnDeleteClicked;
    }

    private static void ConfigureCell(Control cell, IModPackageView package)
    {
        // The click handler from MakeCell is attached once per cell and reads Tag, so a cell bound
        // to another row still opens the right package.
        cell.Tag = package;
        cell.Classes.Set("unresolved", !package.IsResolved);
        cell.Part<TextBlock>("cellName").Text = package.Title();
        cell.Part<TextBlock>("cellAuthor").Text = package.Metadata.author;
    }

    private Control MakeCell()
    {
        var cell = (Button)this.Part<TemplateSlot>("cellViewPrefab").Clone();
        cell.Click += (_, _) => ShowDetail((IModPackageView?)cell.Tag);
        return cell;
    }

    private void ApplyFilter(string filter)
    {
        Scroller.ItemsSource = null;
        // _packages is assigned before ItemsSource, so BindRow looks up its index in the new list.
        Scroller.ItemsSource = _packages = PackageViews.All().FindAll(package => package.Matches(filter));
    }

    private void ShowDetail(IModPackageView? package)
    {
        _curPackageInfo = package;
        this.Part<Control>("modDetail").IsVisible = package is not null;
        this.Part<TextBlock>("modName").Text = package?.Title();
        this.Part<TextBlock>("description").Text = package?.Description();
        this.Part<TextBlock>("author").Text = package?.Metadata.author;
        this.Part<TextBlock>("supportURL").Text = package?.Metadata.supportURL;
        this.Part<TextBlock>("meta").Text = package?.Meta();
        this.Part<Button>("deleteModBtn").IsEnabled = package is { Origin.CanRemove: true };
    }

    /// <summary>
    /// The package is not null here, as ShowDetail enables the button only for one that can be
    /// removed.
    /// </summary>
    private void OnDeleteClicked(object? sender, RoutedEventArgs e) => Uninstall(_curPackageInfo!).Forget("Deleting a mod");

    private async Task Uninstall(IModPackageView package)
    {
        // Clearing the selection first also disables the delete button, so a repeated click does
        // not ask for the same deletion.
        ShowDetail(null);
        await ModRemoval.DeletePackagesAsync([package]);
        ApplyFilter(this.Part<TextField>("searchField").Value);
    }
}
