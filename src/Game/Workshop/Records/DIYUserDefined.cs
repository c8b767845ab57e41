using System.IO.Hashing;
using System.Runtime.CompilerServices;
using Network.Client;

namespace Vantrel.Core.Data;

/// <summary>
/// A vehicle that a player has built: parts that are attached to the slots of other parts, and a few values for the whole vehicle.
/// </summary>
[LuaApi(CanCreate = true)]
public sealed partial class DIYUserDefined
{
    private const int MaxBufferBytes = 64 << 20;

    /// <summary>Upper estimate for the bytes that packing adds to the data of one part.</summary>
    private const int BytesPerBuffer = 64;

    /// <summary>Empty if the design has none yet.</summary>
    public string guid = "";
    public List<Rule> rules = [];

    /// <summary>Whether the scale of a part also applies to the parts that are attached to it.</summary>
    public bool isApplyParentScale;
    public bool isRankOverride;

    /// <summary>-1 for the rank of the highest part.</summary>
    public int overrideRank = -1;
    public bool isHPOverride;

    /// <summary>-1 for the sum of the parts.</summary>
    public int overrideHP = -1;
    public bool isIsoNationOverride;
    public NationType overrideIsoNation = NationType.NONE;
    public string definedName = "";

    /// <summary>The names of the vehicle's parts, for players who do not have them.</summary>
    public List<ItemExtraInfo> extraInfos = [];

    /// <summary>Whether the vehicle takes part only in battles with hit points.</summary>
    public bool isModuleDisabled;
    public string description = "";
    public ESpawnPointType preferSpawnPointType = ESpawnPointType.OnGround;

    /// <summary>True if the last assembly exceeded its budget.</summary>
    [NotStored] internal bool isTooMuch;

    /// <summary>
    /// The result of the last packing, shared with copies of the design. Packing large
    /// models takes a second, and the result is needed repeatedly, for example for drafts.
    /// </summary>
    [NotStored] private readonly StrongBox<PackedBuffers?> _last = new();

    /// <summary>Its key in the catalogue.</summary>
    public string GetLoadGuid() => guid.Length > 0 ? guid : definedName;

    /// <summary>The vehicle's rank: the player's choice, or else the highest of its parts; -1 if none is installed.</summary>
    public int GetRank() => VehicleInfoManager.Bound(isRankOverride && overrideRank != -1
        ? overrideRank
        : rules.Select(static rule => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetRank() ?? -1).Append(-1).Max());

    internal int GetHp() => (int)Math.Clamp(isHPOverride && overrideHP != -1
        ? overrideHP
        : rules.Sum(static rule => (long)(DIYDataManager.Instance.GetData(rule.itemGuid)?.GetHp(rule) ?? 0)), 1, int.MaxValue);

    public NationType GetNationType() => isIsoNationOverride ? overrideIsoNation : NationType.NONE;

    /// <summary>Whether the vehicle can fight where only modules count.</summary>
    public bool IsSupportModuleMode() => !isModuleDisabled &&
        rules.Exists(static rule => !rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? own) || own.isInternalModuleEnabled.GetValue());

    /// <summary>True if its turret aims like a howitzer's, from above. A mode may exclude such vehicles for bots.</summary>
    internal bool IsArtillery()
    {
        (Rule Rule, DIYBaseData? Data)[] parts = [.. rules.Select(static rule => (rule, DIYDataManager.Instance.GetData(rule.itemGuid)))];
        return Array.Find(parts, static part => part.Data is DIYTurretActionData).Rule is { } action
            ? DIYTurretData.GetTurretActionData(action) is SPGTurretAction
            : Array.Exists(parts, static part => part.Data is DIYTurretData turret && turret.GetTurretParam().actionData is SPGTurretAction);
    }

    public void ApplyMeta(AbstractDIYVehicleInfoMeta meta)
    {
        meta.definedName = definedName;
        meta.guid = guid;
        meta.rank = GetRank();
        meta.isoNationType = GetNationType();
        meta.isSupportModule = IsSupportModuleMode();
        meta.itemGuids = [.. rules.Select(static rule => rule.itemGuid).Distinct()];
        meta.extraInfos = extraInfos;
        meta.description = description;
        meta.preferSpawnPointType = preferSpawnPointType;
        meta.isArtillery = IsArtillery();
    }

    /// <summary>The rules of all parts that are attached to a part, directly or through other parts. Each comes only once, even in a loop.</summary>
    /// <param name="isRootIncluded">Whether to include the part itself, as the last one.</param>
    /// <param name="rootRuleGuid">GUID of the part's rule.</param>
    public List<Rule> GetNestedChildrenRules(bool isRootIncluded, string rootRuleGuid)
    {
        ILookup<string, Rule> children = rules.ToLookup(static rule => rule.parentRuleGuid);
        var found = new List<Rule>();
        var seen = new HashSet<string> { rootRuleGuid };
        var open = new Stack<string>([rootRuleGuid]);
        while (open.TryPop(out string? parent))
        {
            foreach (Rule child in children[parent])
            {
                if (!seen.Add(child.ruleGuid))
                    continue;

                found.Add(child);
                open.Push(child.ruleGuid);
            }
        }

        if (isRootIncluded && rules.Find(rule => rule.ruleGuid == rootRuleGuid) is { } root)
            found.Add(root);
        return found;
    }

    public DIYUserDefined GetDeepCopied() => Clone();

    public DIYUserDefined Clone()
    {
        var copy = (DIYUserDefined)MemberwiseClone();
        copy.rules = [.. rules.Select(static rule => rule.Clone())];
        copy.extraInfos = [.. extraInfos.Select(static info => info.Clone())];
        return copy;
    }

    /// <summary>
    /// Whether the custom buffers of the parts have room for this many more bytes. Larger buffers could be packed, but not unpacked.
    /// </summary>
    public bool HasRoomFor(long bytes) => rules.Sum(static rule => rule.TryGetCustomBuffer(out byte[]? own) ? own.LongLength + BytesPerBuffer : 0) + bytes <= MaxBufferBytes;

    /// <summary>The message for the player that the custom buffers are full.</summary>
    public static string DescribeFull() => LocalizationManager.Format("DesignIsFull", MaxBufferBytes >> 20);

    /// <summary>Packs the custom buffers of all parts into one. Always true: without any buffers, the result says so.</summary>
    public bool TryGetCustomBuffer(out byte[] buffer)
    {
        var kept = new List<(string RuleGuid, byte[] Bytes)>();
        foreach (Rule rule in rules)
        {
            if (rule.TryGetCustomBuffer(out byte[]? bytes))
                kept.Add((rule.ruleGuid, bytes));
        }

        // Binary data is never changed in place, so the same arrays have the same content.
        if (_last.Value is not { } last || !last.Kept.SequenceEqual(kept))
        {
            var buffers = new UserDefineExtraBuffer();
            foreach ((string ruleGuid, byte[] bytes) in kept)
                buffers.RuleGuidBufferMaps[ruleGuid] = bytes;
            _last.Value = last = new PackedBuffers(kept, GZipUtil.Compress(Wire.Write(buffers)));
        }

        buffer = last.Packed;
        return true;
    }

    /// <summary>Unpacks the custom buffers of all parts. False if the data cannot be unpacked; nothing is changed then.</summary>
    public bool SetCustomBuffer(byte[] buffer)
    {
        try
        {
            Dictionary<string, byte[]> buffers = Wire.ReadKnownFields<UserDefineExtraBuffer>(GZipUtil.Decompress(buffer, MaxBufferBytes)).RuleGuidBufferMaps;
            var known = new Dictionary<UInt128, byte[]>();
            foreach (Rule rule in rules)
            {
                // Equal parts share their data, and thereby the models created from it.
                if (buffers.TryGetValue(rule.ruleGuid, out byte[]? bytes))
                    rule.SetCustomBuffer(known.TryAdd(XxHash128.HashToUInt128(bytes), bytes) ? bytes : known[XxHash128.HashToUInt128(bytes)]);
            }

            return true;
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.DIY, $"Failed to set custom buffer for defined name: {definedName} due to", e);
            return false;
        }
    }

    private sealed record PackedBuffers(List<(string RuleGuid, byte[] Bytes)> Kept, byte[] Packed);
}

/// <summary>The name of a part that a design uses.</summary>
[LuaApi(CanCreate = true)]
public sealed class ItemExtraInfo
{
    public string itemGuid = "";
    public string itemName = "";

    public ItemExtraInfo GetDeepCopied() => Clone();

    public ItemExtraInfo Clone() => (ItemExtraInfo)MemberwiseClone();
}
