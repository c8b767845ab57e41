namespace Vantrel.Core.AssetSystem;

/// <summary>Content of an entry file, which names the main script of its folder.</summary>
public sealed class LuaEntryInfo
{
    public string authorName = "";
    public string baseName = "";

    public string EntryName => $"{authorName}-{baseName}";
}

/// <summary>Registers folders of scripts by their entry file. The scripts run later.</summary>
public sealed class LuaEntryRegistrar : JsonFileRegistrar<LuaEntryInfo>
{
    public override string FilePattern => "*.luaentry";
    public override string DisplayKey => "HotfixFoldersRes";

    protected override void OnRecordLoaded(RegistrarContext context, LuaEntryInfo record)
    {
        LuaMod mod = LuaMod.Of(context.OwnerPackage);
        if (record.EntryName.AsSpan().IndexOfAny("/\\:") >= 0)
            ModErrors.Report(new LuaScriptError(mod, $"{context.File.Name} names '{record.EntryName}', which is no plain file name"));
        else if (Path.GetDirectoryName(context.FileKey) is { Length: > 0 } folder && record.authorName.Length + record.baseName.Length > 0)
            AssetBundleManager.CreateLuaEnv(new DirectoryInfo(folder), record.EntryName, priority: 1, mod);
    }
}
