using System.Text.Json.Nodes;

namespace Vantrel.Core;

/// <summary>Three-way merge of JSON values: undoes or redoes a single change, and keeps later ones that do not conflict with it.</summary>
internal static class JsonThreeWayMerge
{
    /// <param name="now">The values to which the difference between <paramref name="from"/> and <paramref name="to"/> is applied.</param>
    public static JsonNode? Merge(JsonNode? now, JsonNode? from, JsonNode? to)
    {
        if (JsonNode.DeepEquals(from, to))
            return now?.DeepClone();

        if (now is JsonObject nowFields && from is JsonObject fromFields && to is JsonObject toFields)
        {
            var merged = new JsonObject();
            foreach (string name in nowFields.Select(static field => field.Key).Union(toFields.Select(static field => field.Key)))
            {
                // If the change added or removed the field, do the same. Otherwise the field stays present or absent, as it is now.
                if (fromFields.ContainsKey(name) == toFields.ContainsKey(name) ? nowFields.ContainsKey(name) : toFields.ContainsKey(name))
                    merged[name] = Merge(nowFields[name], fromFields[name], toFields[name]);
            }

            return merged;
        }

        // Merge lists by index only if their lengths are equal. Otherwise their elements do not correspond.
        if (now is JsonArray nowItems && from is JsonArray fromItems && to is JsonArray toItems && nowItems.Count == fromItems.Count && fromItems.Count == toItems.Count)
            return new JsonArray([.. nowItems.Select((item, i) => Merge(item, fromItems[i], toItems[i]))]);
        return to?.DeepClone();
    }
}
