using System.Text.Json.Nodes;

namespace Vantrel.Core;

/// <summary>Undoes and redoes what one step has changed about the values of a thing, and leaves alone what others have changed since.</summary>
internal static class JsonThreeWayMerge
{
    /// <param name="now">The values to which the difference between <paramref name="from"/> and <paramref name="to"/> is carried over.</param>
    public static JsonNode? Merge(JsonNode? now, JsonNode? from, JsonNode? to)
    {
        if (JsonNode.DeepEquals(from, to))
            return now?.DeepClone();

        if (now is JsonObject nowFields && from is JsonObject fromFields && to is JsonObject toFields)
        {
            var merged = new JsonObject();
            foreach (string name in nowFields.Select(static field => field.Key).Union(toFields.Select(static field => field.Key)))
            {
                // A field that the change itself has brought or removed is there or not as it says.
                if (fromFields.ContainsKey(name) == toFields.ContainsKey(name) ? nowFields.ContainsKey(name) : toFields.ContainsKey(name))
                    merged[name] = Merge(nowFields[name], fromFields[name], toFields[name]);
            }

            return merged;
        }

        // Lists of another length are lists of other things.
        if (now is JsonArray nowItems && from is JsonArray fromItems && to is JsonArray toItems && nowItems.Count == fromItems.Count && fromItems.Count == toItems.Count)
            return new JsonArray([.. nowItems.Select((item, i) => Merge(item, fromItems[i], toItems[i]))]);
        return to?.DeepClone();
    }
}
