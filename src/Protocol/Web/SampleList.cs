namespace Vantrel.Protocol;

/// <summary>Samples that a new server publishes. The content builder writes this list, with the files that it names beside it.</summary>
public sealed class SampleList
{
    public const string FileName = "samples.json";

    public List<SamplePackage> packages = [];
    public List<SampleSkin> skins = [];
    public List<SampleDesign> vehicles = [], maps = [];
}

public sealed class SamplePackage
{
    public string file = "";

    /// <summary>File names of the pictures, the cover first.</summary>
    public List<string> pictures = [];
    public bool isFeatured;
}

public sealed class SampleSkin
{
    public string file = "", description = "", picture = "";
}

/// <summary>A design that is shared by a code.</summary>
public sealed class SampleDesign
{
    /// <summary>The design's name, and its files: as JSON, and as the record that rooms contain.</summary>
    public string name = "", json = "", record = "";
}
