namespace Vantrel.Core;

/// <summary>The reference of the scripting API. Generated from the comments in the code.</summary>
[StoredName("LuaApiDoc")]
public sealed class LuaApiDoc : RecordAsset
{
    /// <summary>The API classes first, then all other types.</summary>
    public List<LuaApiClassDoc> classes = [];

    /// <summary>Loads the reference that comes with the game. Null if it is missing.</summary>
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

    /// <summary>Empty for a method without a result.</summary>
    public string returnType = "";
    public string returnDescription = "";

    /// <summary>Empty for a value that is read without brackets.</summary>
    public List<LuaApiParamDoc> parameters = [];
    public bool isValue;
}

public sealed class LuaApiParamDoc
{
    public string name = "";
    public string type = "";
    public string description = "";
}
