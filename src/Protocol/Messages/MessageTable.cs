namespace GServerSharedLibs.Message;

/// <summary>Maps the message IDs of a link to their records. A record is named like its ID, without the underscores.</summary>
internal static class MessageTable
{
    /// <param name="root">The namespace above the link's records.</param>
    public static Dictionary<TId, Type> Find<TId>(string root) where TId : struct, Enum
    {
        Dictionary<string, Type> records = typeof(MessageTable).Assembly.GetTypes()
            .Where(type => type.IsSubclassOf(typeof(WireRecord)) && type.Namespace!.StartsWith(root + ".", StringComparison.Ordinal))
            .ToDictionary(static type => type.Name, StringComparer.OrdinalIgnoreCase);
        return Enum.GetValues<TId>().ToDictionary(static id => id, id => records[id.ToString().Replace("_", "")]);
    }
}
