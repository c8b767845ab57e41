/*
 * Builds the text answers that report the open design, the part catalogue and the saved vehicles,
 * each wrapped in a WorkshopOpResult. The instance methods read the live design through GetRules,
 * GetRule and GetBinding, while the static ones read the data managers and fail if the manager
 * they need is not ready. Most answers are plain lines that pass through Lines; the rule list is
 * JSON instead. No method waits for a running rebuild, so an answer is a snapshot in which the
 * rules may be ahead of the built parts.
 */
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Vantrel.Core.GameMode;

// Describes the workshop for automation tools.
public sealed partial class VehicleDIYGameMode
{
    private const int MaxDescriptionLength = 200;

    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    public WorkshopOpResult DescribeState()
    {
        DIYUserDefined design = CurUserDefined.Get();
        // A picked slot is not reported here: PickSlot clears the part selection, though
        // GetPickedRule would still return the slot's part.
        string picked = CurPickedRule.Get() is { Rule: var rule } ? $"{rule.ruleGuid} ({rule.GetDisplayName()})" : "<none>";
        return Lines(
            $"vehicle: {OrElse(design.definedName, "<unsaved>")}",
            $"guid: {OrElse(design.guid, "<none>")}",
            $"rules: {design.rules.Count}",
            $"hull: {FirstOf(DIYDataEnum.Hull)?.ruleGuid ?? "<missing>"}",
            $"picked: {picked}",
            $"editType: {CurEditType.Get()}",
            $"testDrive: {CurTestDrive.Get()}",
            $"rebuilding: {isApplyingRuleChanges.Get()}",
            $"savedVehicles: {(UserDIYDataManager.IsValid ? UserDIYDataManager.Instance.yamlVehicleInfos.Count : 0)}");
    }

    /// <param name="type">Name of a part type. Unknown names are ignored.</param>
    /// <param name="search">Text to find in the name or description.</param>
    /// <param name="offset">Number of results to skip.</param>
    /// <param name="detail">Includes descriptions and slots.</param>
    public static WorkshopOpResult DescribeCatalog(string? type, string? search, int offset, int count, bool detail)
    {
        if (!DIYDataManager.IsValid)
            return WorkshopOpResult.Fail("DIYDataManager is not ready (game still loading).");

        List<DIYBaseData> all = DIYDataManager.Instance.datas;
        IEnumerable<DIYBaseData> found = all.Where(static part => !part.isDeprecated);
        // TryParse also accepts numbers, even those without a member, so IsDefined is needed to
        // reject them. If either test fails, parts of all types stay in the result.
        if (Enum.TryParse(type, ignoreCase: true, out DIYDataEnum kind) && Enum.IsDefined(kind))
            found = found.Where(part => part.GetDataType() == kind);

        // The matches are collected before paging, so the header can give their full number and
        // not just that of the page.
        DIYBaseData[] matched = [.. found.Where(part => TextSearch.Finds(search, part.GetDisplayName(), part.description.GetDisplayName()))], shown = [.. matched.Skip(offset).Take(count)];
        // The range is zero-based and inclusive: offset 20 with 10 parts shown reads 20..29. The
        // total also counts deprecated parts, which can never match.
        return Lines([
            $"parts: {matched.Length} matched / {all.Count} total, showing {offset}..{offset + shown.Length - 1}. Params: type=hull|turret|gun|item, search=, offset=, count=, detail=true",
            .. shown.SelectMany(part => DescribePart(part, detail))]);
    }

    public WorkshopOpResult DescribeRules() => WorkshopOpResult.Success(JsonSerializer.Serialize(GetRules().ConvertAll(rule =>
    {
        DIYBaseData? part = DIYDataManager.Instance.GetData(rule.itemGuid);
        // Member names become the JSON keys, so renaming a field of the rule changes the output. A
        // rule added since the last rebuild has no binding yet and reads built: false.
        return new
        {
            rule.ruleGuid,
            rule.itemGuid,
            itemName = part?.GetDisplayName() ?? "<missing asset>",
            dataType = part?.GetDataType().ToString() ?? "<unknown>",
            parentRuleGuid = rule.parentRuleGuid.Length > 0 ? rule.parentRuleGuid : null,
            slotIndex = rule.targetSlotIndex,
            rule.isMain,
            deltaPos = Numbers(rule.deltaPos),
            eulerAngles = Numbers(rule.localEulerAngles),
            scale = Numbers(rule.scaleSize),
            hasCustomProperties = rule.customPropertiesJson.Length > 0,
            built = GetBinding(rule.ruleGuid) is { hasInstanceObject: true }
        };
    }), Indented));

    public WorkshopOpResult DescribeProps(string ruleGuid)
    {
        if (GetRule(ruleGuid) is not { } rule)
            return NotFound(ruleGuid);
        if (!TryMaterializeProperties(rule, out DIYUserCustomizeBaseProperty? properties, out string error))
            return WorkshopOpResult.Fail(error);

        return Lines(
            "propertyClass: " + properties.GetType().Name,
            "editableFields: " + string.Join(", ", properties.GetEditableFields(isAllFields: true)),
            "properties:",
            RecordJson.Designs.Write(properties));
    }

    public static WorkshopOpResult DescribeSaves() => UserDIYDataManager.IsValid
        ? Lines([$"saved vehicles: {UserDIYDataManager.Instance.yamlVehicleInfos.Count}", .. UserDIYDataManager.Instance.yamlVehicleInfos.Select(static info => info.GetDefinedName())])
        : WorkshopOpResult.Fail("UserDIYDataManager is not ready.");

    private static IEnumerable<string> DescribePart(DIYBaseData part, bool detail)
    {
        DIYSlotInfo[] slots = part.GetSlotInfos();
        yield return $"{part.itemGUID} [{part.GetDataType()}] {part.GetDisplayName()} | rank:{part.rank} hp:{part.hp} slots:{slots.Length} | mod:{part.GetLoadedBundleInfo()?.name ?? "built-in"}";
        if (!detail)
            yield break;

        // Line feeds become spaces so that the description stays on one line of the answer.
        yield return "  desc: " + WorkshopFormat.Truncate(part.description.GetDisplayName().Replace('\n', ' '), MaxDescriptionLength);
        for (int i = 0; i < slots.Length; i++)
            yield return $"  slot {i}: {WorkshopFormat.Vector3(slots[i].position)}{(slots[i].isAttachToGun ? " attachToGun" : "")}";
    }

    /// <summary>
    /// Replaces only an empty text; a null one would throw.
    /// </summary>
    private static string OrElse(string text, string otherwise) => text.Length > 0 ? text : otherwise;

    /// <summary>
    /// DescribePart is a lazy iterator, so its code runs only here, while the lines are joined.
    /// </summary>
    private static WorkshopOpResult Lines(params IEnumerable<string> lines) => WorkshopOpResult.Success(new StringBuilder().AppendJoin('\n', lines).ToString().TrimEnd());
}
