namespace Vantrel.Core;

/// <summary>A named row of vehicles, and of weapons for soldiers.</summary>
[LuaApi(CanCreate = true, IsCopied = true)]
public sealed class ClientUserVehicleQueue
{
    public string guid = "";
    public string queueName = "";

    /// <summary>The name that the game gave the queue. It follows the player's language until he renames the queue.</summary>
    [NotForLua]
    public string givenName = "";
    public List<string> vehicleGuids = [];
    public List<string> weaponGuids = [];

    /// <summary>Whether the player cannot change the queue.</summary>
    public bool isReadOnly;

    public void EnsureGuid()
    {
        if (guid.Length == 0)
            guid = Guid.NewGuid().ToString();
    }

    public ClientUserVehicleQueue Clone() => new()
    {
        guid = guid,
        queueName = queueName,
        givenName = givenName,
        vehicleGuids = [.. vehicleGuids],
        weaponGuids = [.. weaponGuids],
        isReadOnly = isReadOnly
    };
}
