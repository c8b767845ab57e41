namespace Vantrel.ContentBuilder;

/// <summary>The file <c>content/samples/shelf.json</c>, which lists packages and skins for a new server.</summary>
public sealed record ShelfFile(ShelfPackage[] Packages, ShelfSkin[] Skins);

/// <param name="Mod">The folder with its sources, beside the list.</param>
/// <param name="Shows">The vehicle on its pictures.</param>
/// <param name="Featured">Whether the garage advertises it.</param>
public sealed record ShelfPackage(string Mod, string Shows = "", bool Featured = false);

/// <summary>One of the game's vehicles in other colours.</summary>
public sealed record ShelfSkin(string Name, string Vehicle, string Text, PaintFile Paint);
