/*
 * Builds the inspector rows for an item's properties and writes edits straight into its JSON
 * record. ShowProperties looks up the properties of the record's type, and AddRow chooses a
 * control by their kind, with helpers for numbers, choices and lists. The handlers capture the
 * record, so a row goes on editing the item for which it was built, whatever is selected later.
 * Rows must be added between the builder's Begin and End.
 */
using System.Collections;

namespace Vantrel.Core.MapWorkshop;

// Rows for the properties of the item's type. Changes are written to the item.
public sealed partial class MapWorkshopInspectorUIComponent
{
    private void ShowProperties(DIYMapItemComponent? item)
    {
        // The row that opened the colour picker may be removed: cancel the change.
        _colorPicker.Cancel();
        // Without an item there are no properties: the section is hidden, and the builder still
        // runs through Begin and End with no rows.
        DIYMapItemComponentJson? record = item?.GetJson();
        PropMeta[] properties = record is null ? [] : PropMeta.GetPropMetas(record.GetType());
        SetVisible(view.PropertiesSection, properties.Length > 0);
        view.PropertiesTitle.Text = record is null ? "" : PropMeta.KindNameOf(record.GetType());
        _builder.Begin();
        foreach (PropMeta property in properties)
            AddRow(record!, property);
        _builder.End();
    }

    private void AddRow(DIYMapItemComponentJson record, PropMeta property)
    {
        (string name, string label, object? value) = (property.fieldName, property.Label, property.Get(record));
        // A kind without a case here gets no row.
        switch (property.kind)
        {
            case PropKind.Bool:
                _builder.AddToggle(name, label, (bool)value!).onChanged = isOn => property.Set(record, isOn);
                break;
            // Must come before the next case, which also takes Float and Int: numbers with a range
            // get a slider, the others a number field. Short gets the field in either case. The
            // value is boxed, so Convert is needed; a cast to float would throw for a boxed int.
            case PropKind.Float or PropKind.Int when property.range is { } range:
                _builder.AddSlider(name, label, Convert.ToSingle(value), range.Lowest, range.Highest, property.kind == PropKind.Int).onChanged = moved => property.SetNumber(record, moved);
                break;
            case PropKind.Float or PropKind.Int or PropKind.Short:
                AddNumber(record, property);
                break;
            case PropKind.Color:
                InspectorColorRow row = _builder.AddColor(name, label, (Color)value!);
                // Reads the colour at the click and not when the row is built, so the picker
                // starts from the latest value.
                row.onClicked = () => _colorPicker.Show((Color)property.Get(record)!, color =>
                {
                    row.SetColor(color);
                    property.Set(record, color);
                });
                break;
            case PropKind.Enum:
                // A value missing from enumValues gives index -1. AddChoice then shows the first
                // entry, but the record changes only after a pick.
                AddChoice(name, label, property.EnumLabels, Array.IndexOf(property.enumValues, value), index => property.Set(record, property.enumValues[index]));
                break;
            case PropKind.String:
                _builder.AddText(name, label, (string?)value).onChanged = text => property.Set(record, text);
                break;
            case PropKind.EnumList:
                AddEnumList(label, property, (IList)value!);
                break;
            case PropKind.StringList:
                AddStringList(name, label, (List<string>)value!);
                break;
            case PropKind.MapData:
                AddMapChoice(record, property);
                break;
        }
    }

    private void AddNumber(DIYMapItemComponentJson record, PropMeta property)
    {
        NumberScrubControl field = _builder.AddNumber(property.fieldName, property.Label, whole: property.kind != PropKind.Float).scrub;
        field.SetDisplayValue(property.Get(record));
        field.onValueChanged = (text, _) =>
        {
            // Text that cannot be read leaves the record alone, and the line below puts the old
            // value back into the field.
            if (NumberScrubControl.TryRead(text, out float value))
                property.SetNumber(record, value);

            // Show the value that the item has accepted.
            field.SetDisplayValue(property.Get(record));
        };
    }

    /// <summary>
    /// Shows one of several texts, with steps to either side and a direct pick. The current index
    /// lives in the closure, so all three handlers share it.
    /// </summary>
    private void AddChoice(string name, string label, string[] choices, int index, Action<int> onPicked)
    {
        int current = Math.Max(index, 0);
        InspectorEnumRow row = _builder.AddEnum(name, label, choices, current);
        // Goes back by adding Length - 1, which avoids a negative number: with 4 choices, index 0
        // gives 3, the last one.
        row.onPrev = () => Pick(current + choices.Length - 1);
        row.onNext = () => Pick(current + 1);
        row.onIndexPicked = Pick;

        void Pick(int picked)
        {
            // Wraps at the end: with 4 choices, a step on from 3 gives 4 % 4 = 0. There must be at
            // least one choice, as a remainder by zero throws.
            current = picked % choices.Length;
            row.value.Text = choices[current];
            onPicked(current);
        }
    }

    private void AddMapChoice(DIYMapItemComponentJson record, PropMeta property)
    {
        // Leave out maps without game modes, on which no battle is possible. One of them has the same name as the garage.
        MapData[] maps = [.. MapDataManager.Instance.GetMapList().Where(static map => map is not DIYMapData && map.GetSupportModes().Count > 0)];
        string? current = (property.Get(record) as MapData)?.GetMapName();
        // "None" comes first, so choices are shifted by one against maps: maps[2] is choice 3, and
        // picking 3 reads maps[2] again. If the current map is not found, -1 + 1 = 0 shows "None",
        // while the record keeps its value until a pick.
        AddChoice(property.fieldName, property.Label, [LocalizationManager.Get("None"), .. maps.Select(static map => map.GetDisplayName())],
            Array.FindLastIndex(maps, map => map.GetMapName() == current) + 1, index => property.Set(record, index == 0 ? null : maps[index - 1]));
    }

    /// <summary>
    /// Edits the record's own list in place, so property.Set is not needed. Texts can be changed
    /// here, but not added or removed.
    /// </summary>
    private void AddStringList(string name, string label, List<string> texts)
    {
        _builder.AddTitle($"{label}  ({texts.Count})");
        for (int i = 0; i < texts.Count; i++)
        {
            // Each handler needs its own copy. The loop variable is shared, and after the loop it
            // would equal Count for all of them.
            int index = i;
            _builder.AddText(name, $"[{i}]", texts[i]).onChanged = text =>
            {
                // One of the item's actions may have made the list shorter.
                if (index < texts.Count)
                    texts[index] = text;
            };
        }
    }

    private void AddEnumList(string label, PropMeta property, IList chosen)
    {
        _builder.AddTitle(label);
        // Values and labels are paired by position, so both must be in the same order.
        foreach ((object value, string name) in property.enumValues.Zip(property.EnumLabels))
        {
            _builder.AddToggle(name, name, chosen.Contains(value)).onChanged = isOn =>
            {
                // Works directly on the record's list. The test before adding prevents duplicates,
                // and new values go to the end, so the order follows the clicks and not the enum.
                if (!isOn)
                    chosen.Remove(value);
                else if (!chosen.Contains(value))
                    chosen.Add(value);
            };
        }
    }
}
