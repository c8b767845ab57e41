namespace Vantrel.Protocol;

/// <summary>What a new server publishes, if it finds this list: the content builder writes it, with the files that it names beside it.</summary>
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

    /// <summary>The cover first.</summary>
    public List<string> pictures = [];
    public bool isFeatured;
}

public sealed class SampleSkin
{
    public string file = "", description = "", picture = "";
}

/// <summary>Something to share by a code.</summary>
public sealed class SampleDesign
{
    /// <summary>As JSON, and as the record in which rooms carry it.</summary>
    public string name = "", json = "", record = "";
}
