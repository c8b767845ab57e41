namespace Vantrel.ContentBuilder;

/// <summary>What the file of any vehicle says for the catalogue and for the tree of its nation.</summary>
public interface ICatalogued
{
    string Id { get; }
    Dictionary<string, string> Name { get; }
    string Description { get; }
    string Nation { get; }
    string Class { get; }
    int Year { get; }
    int Rank { get; }
}
