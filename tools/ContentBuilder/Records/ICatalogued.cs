namespace Vantrel.ContentBuilder;

/// <summary>What the file of any vehicle says for the catalogue and for the tree of its nation.</summary>
public interface ICatalogued
{
    /// <summary>Said when <see cref="Name"/> lacks the one that every language can fall back on.</summary>
    protected const string NameMissing = "Give it an \"EN\": players read that name in every language that has none of its own.";

    string Id { get; }
    Dictionary<string, string> Name { get; }

    /// <summary>What it was called when players first painted it: their choices are kept under that. Empty if it still is.</summary>
    string FirstName { get; }
    string Description { get; }
    string Nation { get; }
    string Class { get; }
    int Year { get; }
    int Rank { get; }
}
