namespace Vantrel.Core.Interface;

/// <summary>Content and result of the selection list.</summary>
public interface IPickItemUIHandler
{
    IReadOnlyList<string> FilterLoadNames { get; }

    void HandlePickItems(IReadOnlyList<int> indexes);

    /// <summary>Text key of the title.</summary>
    string GetTitleName();

    /// <summary>Items that are selected when the list opens.</summary>
    IReadOnlyList<int> GetDefaultPickedIndexes();
}
