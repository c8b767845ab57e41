namespace Vantrel.ContentBuilder;

/// <summary>Settings of a build: its folders, the quality, and the jobs to run.</summary>
public sealed record BuildSettings(string Source, string Output)
{
    /// <summary>Texels along the side of a vehicle's texture. Releases take 2048.</summary>
    public int TextureSize { get; init; } = 1024;

    /// <summary>Names of the jobs to run even if they are up to date, with <c>*</c> for any text. Null to run all that are out of date.</summary>
    public string? Only { get; init; }

    /// <summary>
    /// File of the <see cref="BuildState"/>. It lies beside the output folder, so that a copy of the folder holds nothing but the game's data.
    /// </summary>
    public string StateFile => Path.TrimEndingDirectorySeparator(Output) + ".state.json";
}
