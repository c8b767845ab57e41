namespace Vantrel.Core.Interface;

/// <summary>What the list in which the player ticks items needs to know, and who hears what he has ticked.</summary>
public interface IPickItemUIHandler
{
    IReadOnlyList<string> FilterLoadNames { get; }

    void HandlePickItems(IReadOnlyList<int> indexes);

    /// <summary>A text key.</summary>
    string GetTitleName();

    /// <summary>Ticked when the list opens.</summary>
    IReadOnlyList<int> GetDefaultPickedIndexes();
}
