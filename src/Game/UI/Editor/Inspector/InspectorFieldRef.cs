using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Searchable row of a form.</summary>
public readonly record struct InspectorFieldRef(string? FieldName, Control Row)
{
    public const string RowClass = "g-insp-row", OffClass = "g-insp-row--off", HiddenClass = UDocUIUtil.HiddenClass;

    /// <summary>Hides the row unless its name contains the text. Returns whether the row is visible.</summary>
    public bool ApplyFilter(string? searchText) =>
        Row.IsVisible = TextSearch.Finds(searchText, FieldName);
}
