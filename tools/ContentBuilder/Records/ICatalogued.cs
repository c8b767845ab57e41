namespace Vantrel.ContentBuilder;

/// <summary>The part of a vehicle's or aircraft's file that the catalogue and the tech tree use.</summary>
public interface ICatalogued
{
    /// <summary>The problem when <see cref="Name"/> lacks the name that every language can fall back on.</summary>
    protected const string NameMissing = "Give it an \"EN\": players read that name in every language that has none of its own.";

    string Id { get; }
    Dictionary<string, string> Name { get; }

    /// <summary>The vehicle's name when players first painted it, under which their choices are saved. Empty if the name has not changed.</summary>
    string FirstName { get; }
    string Description { get; }
    string Nation { get; }
    string Class { get; }
    int Year { get; }
    int Rank { get; }
}
