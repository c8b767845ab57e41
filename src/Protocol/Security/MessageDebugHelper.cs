/*
 * Turns an object into indented text by reflection and logs it. PrintProperties starts the walk
 * and does nothing if no log is registered. BuildPropertiesString calls itself for nested values
 * and for the items of collections, two spaces deeper each time, and the one StringBuilder gathers
 * the lines of the whole walk.
 */
using System.Collections;
using System.Reflection;
using System.Text;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;

namespace GServerSharedLibs.Message;

/// <summary>Writes a record to the log for debugging, without its secrets.</summary>
public static class MessageDebugHelper
{
    public static void PrintProperties(object? record, string indent = "")
    {
        if (IService<LogService>.Registered is not { } log)
            return;

        var text = new StringBuilder();
        BuildPropertiesString(record, text, indent);
        log.Info(text.ToString());
    }

    public static void BuildPropertiesString(object? record, StringBuilder text, string indent)
    {
        if (record is null)
        {
            text.AppendLine($"{indent}(null)");
            return;
        }

        if (IsPlain(record))
        {
            text.AppendLine($"{indent}{record}");
            return;
        }

        foreach (PropertyInfo property in record.GetType().GetProperties(BindingFlags.Public | BindingFlags.Instance))
        {
            // An indexer has no value without arguments, so GetValue would throw.
            if (property.GetIndexParameters().Length > 0)
                continue;

            // Tested before GetValue, so a hidden property's getter does not run and its value
            // cannot reach the text.
            if (property.IsDefined(typeof(HiddenAttribute)))
            {
                text.AppendLine($"{indent}{property.Name}: (hidden)");
                continue;
            }

            object? value = property.GetValue(record);
            // An array is enumerable too: without this case, each byte would get its own line.
            if (value is byte[] bytes)
            {
                text.AppendLine($"{indent}{property.Name}: {bytes.Length} bytes");
            }
            else if (value is not null && IsPlain(value))
            {
                text.AppendLine($"{indent}{property.Name}: {value}");
            }
            else
            {
                text.AppendLine($"{indent}{property.Name}:");
                // Strings are also enumerable, but IsPlain has caught them above. An empty
                // collection leaves just its name.
                if (value is IEnumerable items)
                {
                    foreach (object? item in items)
                        BuildPropertiesString(item, text, indent + "  ");
                }
                else
                {
                    // Null ends up here, too, and becomes "(null)" on a line of its own.
                    BuildPropertiesString(value, text, indent + "  ");
                }
            }
        }
    }

    private static bool IsPlain(object value) => value is string or Enum || value.GetType().IsPrimitive;
}
