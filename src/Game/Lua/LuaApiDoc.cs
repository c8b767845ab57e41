namespace Vantrel.Core;

/// <summary>What scripts can call, for the developers' tools. It is made from the comments in the code.</summary>
[StoredName("LuaApiDoc")]
public sealed class LuaApiDoc : RecordAsset
{
    /// <summary>The fronts first, then everything that they hand out.</summary>
    public List<LuaApiClassDoc> classes = [];

    /// <summary>The one that comes with the game, or null.</summary>
    public static LuaApiDoc? Load()
    {
        string path = Path.Combine(GamePaths.GameData, "data", "LuaApiDoc.json");
        return File.Exists(path) ? RecordJson.Read<LuaApiDoc>(File.ReadAllText(path)) : null;
    }
}

public sealed class LuaApiClassDoc
{
    public string name = "";
    public string fullName = "";
    public string description = "";
    public List<LuaApiMethodDoc> methods = [];
}

public sealed class LuaApiMethodDoc
{
    public string name = "";
    public string description = "";

    /// <summary>Empty if nothing comes back.</summary>
    public string returnType = "";
    public string returnDescription = "";

    /// <summary>None, and a return type, for what is read without brackets.</summary>
    public List<LuaApiParamDoc> parameters = [];
    public bool isValue;
}

public sealed class LuaApiParamDoc
{
    public string name = "";
    public string type = "";
    public string description = "";
}
