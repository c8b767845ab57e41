using GServerSharedLibs.Message;

namespace Network.MessageID;

public static class MessageTypes
{
    public static readonly IReadOnlyDictionary<MessageID, Type> IdToName = MessageTable.Find<MessageID>("Network");
    /// <summary>
    /// Must stay below IdToName, since static initialisers run from top to bottom. Throws if two
    /// IDs share a type.
    /// </summary>
    public static readonly IReadOnlyDictionary<Type, MessageID> NameToId = IdToName.ToDictionary(static pair => pair.Value, static pair => pair.Key);
}
