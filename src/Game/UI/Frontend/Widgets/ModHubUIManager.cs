using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>A small list of all packages for canvas screens: green what is in the game, red what lacks something.</summary>
public sealed class ModHubUIManager : MenuWidget
{
    private List<IModPackageView> _packages = [];
    private IModPackageView? _curPackageInfo;

    private RowList Scroller => Part<RowList>("scroller");

    protected override void AddListeners()
    {
        Scroller.MakeRow = MakeCell;
        Scroller.BindRow = (cell, index) => ConfigureCell(cell, _packages[index]);
        Part<TextField>("searchField").Changed += ApplyFilter;
        Part<Button>("deleteModBtn").Click += OnDeleteClicked;
        ApplyFilter("");
        ShowDetail(null);
    }

    protected override void RemoveListeners()
    {
        Part<TextField>("searchField").Changed -= ApplyFilter;
        Part<Button>("deleteModBtn").Click -= OnDeleteClicked;
    }

    private static void ConfigureCell(Control cell, IModPackageView package)
    {
        cell.Tag = package;
        cell.Classes.Set("unresolved", !package.IsResolved);
        UDocUIUtil.FindElement<TextBlock>(cell, "cellName")!.Text = package.Title();
        UDocUIUtil.FindElement<TextBlock>(cell, "cellAuthor")!.Text = package.Metadata.author;
    }

    private Control MakeCell()
    {
        var cell = (Button)Part<TemplateSlot>("cellViewPrefab").Clone();
        cell.Click += (_, _) => ShowDetail((IModPackageView?)cell.Tag);
        return cell;
    }

    private void ApplyFilter(string filter)
    {
        Scroller.ItemsSource = null;
        Scroller.ItemsSource = _packages = PackageViews.All().FindAll(package => package.Matches(filter));
    }

    private void ShowDetail(IModPackageView? package)
    {
        _curPackageInfo = package;
        Part<Control>("modDetail").IsVisible = package is not null;
        Part<TextBlock>("modName").Text = package?.Title();
        Part<TextBlock>("description").Text = package?.Description();
        Part<TextBlock>("author").Text = package?.Metadata.author;
        Part<TextBlock>("supportURL").Text = package?.Metadata.supportURL;
        Part<TextBlock>("meta").Text = package?.Meta();
        Part<Button>("deleteModBtn").IsEnabled = package is { Origin.CanRemove: true };
    }

    private void OnDeleteClicked(object? sender, RoutedEventArgs e) => Uninstall(_curPackageInfo!).Forget("Deleting a mod");

    private async Task Uninstall(IModPackageView package)
    {
        ShowDetail(null);
        await ModRemoval.DeletePackagesAsync([package]);
        ApplyFilter(Part<TextField>("searchField").Value);
    }
}
