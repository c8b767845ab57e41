/*
 * Copies lists, pairs and dictionaries between C# and Lua tables, item by item. ItemType,
 * DictionaryTypes and IsPair recognise the types, and the Make methods return a reader and a
 * pusher that leave each item to the LuaValue of its own type, so nested collections work by
 * recursion. Readers take a positive stack index, which stays valid while items are pushed above
 * it, and move it on by one. If an item cannot be read, the exception leaves values on the stack,
 * as LuaTable.Get and Answer expect when they reset the top.
 */
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

// Conversion of lists and dictionaries, which are copied.
partial class LuaValues
{
    /// <summary>
    /// Returns the item type of a list, or null for other types. Interfaces count if they have one
    /// type argument and are enumerable of it: IReadOnlyList of int gives int, while IComparer of
    /// int gives null. Arrays of several dimensions are refused.
    /// </summary>
    private static Type? ItemType(Type type)
    {
        if (type.IsArray)
            return type.GetArrayRank() == 1 ? type.GetElementType() : null;
        if (type == typeof(string) || !type.IsGenericType)
            return null;
        Type definition = type.GetGenericTypeDefinition();
        return definition == typeof(List<>) || definition == typeof(HashSet<>) || (definition.Namespace == "System.Collections.Generic" && type.IsInterface &&
            type.GetGenericArguments() is [var only] && type.IsAssignableTo(typeof(IEnumerable<>).MakeGenericType(only)))
            ? type.GetGenericArguments()[0]
            : null;
    }

    private static Type[]? DictionaryTypes(Type type) =>
        type.IsGenericType && type.GetGenericTypeDefinition() is { } definition &&
        (definition == typeof(Dictionary<,>) || definition == typeof(IReadOnlyDictionary<,>) || definition == typeof(IDictionary<,>))
            ? type.GetGenericArguments()
            : null;

    private static (LuaValue<TList>.Reader, Action<LuaHost, TList>) MakeList<TList, TItem>() where TList : class, IEnumerable<TItem>
    {
        return (Read, Push);

        static TList Read(LuaHost host, ref int at)
        {
            Kind kind = lua_type(host.L, at);
            if (kind <= Kind.Nil)
            {
                at++;
                return null!;
            }
            // A C# list that the script holds as an object is handed back itself, not copied.
            if (kind == Kind.UserData)
                return ReadObject<TList>(host, ref at);
            if (kind != Kind.Table)
                throw Expected(host, at, "list");
            EnsureStack(host);

            // This is the raw length: reading it runs no code of the script. A table with gaps can claim nearly 2^63 items.
            var length = (int)Math.Min(lua_rawlen(host.L, at), int.MaxValue / ItemSize);
            // Charged before the list is allocated, so a huge claimed length is accounted for
            // first. The cap of 134,217,727 items keeps the product within an int.
            host.ChargeTransfer(length * ItemSize);
            var items = new List<TItem>(length);
            int top = lua_gettop(host.L);
            // Stops at the first nil, so a table with a gap is read only up to it. Each item lies
            // at top + 1 and is removed before the next.
            for (int i = 1; lua_rawgeti(host.L, at, i) != Kind.Nil; i++)
            {
                int item = top + 1;
                items.Add(LuaValue<TItem>.Read(host, ref item));
                lua_settop(host.L, top);
            }
            lua_settop(host.L, top);
            at++;
            // A List also serves the interfaces that it implements. Types it does not fit, such as
            // HashSet or ISet, get a set, in which duplicates collapse.
            return typeof(TList).IsArray ? (TList)(object)items.ToArray() : items as TList ?? (TList)(object)new HashSet<TItem>(items);
        }

        static void Push(LuaHost host, TList list)
        {
            if (list is null)
            {
                lua_pushnil(host.L);
                return;
            }
            EnsureStack(host);
            // The count only reserves room; a sequence of unknown length starts at 0 and the table
            // grows.
            lua_createtable(host.L, list is IReadOnlyCollection<TItem> counted ? counted.Count : 0, 0);
            int index = 0;
            foreach (TItem item in list)
            {
                LuaValue<TItem>.Push(host, item);
                // Lua indices start at 1. A null item leaves its index nil, which is where Read
                // would stop.
                lua_rawseti(host.L, -2, ++index);
            }
        }
    }

    /// <summary>For subclasses of List. Scripts read them like any list, but cannot create one.</summary>
    private static (LuaValue<TList>.Reader, Action<LuaHost, TList>) MakeListOfItsOwn<TList, TItem>() where TList : List<TItem> =>
        (ReadObject<TList>, static (host, list) => LuaValue<List<TItem>>.Push(host, list));

    private static bool IsPair(Type type) => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(ValueTuple<,>);

    private static (LuaValue<(TFirst, TSecond)>.Reader, Action<LuaHost, (TFirst, TSecond)>) MakePair<TFirst, TSecond>()
    {
        return (Read, Push);

        static (TFirst, TSecond) Read(LuaHost host, ref int at)
        {
            if (lua_type(host.L, at) != Kind.Table)
                throw Expected(host, at, "list of two");
            EnsureStack(host);
            // Both items are pushed before either is read, so their indices are fixed as top + 1
            // and top + 2. Further items of the table are ignored.
            int top = lua_gettop(host.L), first = top + 1, second = top + 2;
            lua_rawgeti(host.L, at, 1);
            lua_rawgeti(host.L, at, 2);
            (TFirst, TSecond) pair = (LuaValue<TFirst>.Read(host, ref first), LuaValue<TSecond>.Read(host, ref second));
            lua_settop(host.L, top);
            at++;
            return pair;
        }

        static void Push(LuaHost host, (TFirst First, TSecond Second) pair)
        {
            EnsureStack(host);
            lua_createtable(host.L, 2, 0);
            LuaValue<TFirst>.Push(host, pair.First);
            lua_rawseti(host.L, -2, 1);
            LuaValue<TSecond>.Push(host, pair.Second);
            lua_rawseti(host.L, -2, 2);
        }
    }

    private static (LuaValue<TMap>.Reader, Action<LuaHost, TMap>) MakeDictionary<TMap, TKey, TItem>() where TMap : class where TKey : notnull
    {
        return (Read, Push);

        static TMap Read(LuaHost host, ref int at)
        {
            Kind kind = lua_type(host.L, at);
            if (kind <= Kind.Nil)
            {
                at++;
                return null!;
            }
            if (kind != Kind.Table)
                throw Expected(host, at, "table");
            EnsureStack(host);

            var items = new Dictionary<TKey, TItem>();
            lua_pushnil(host.L);
            // lua_next takes the key from the top and pushes the next key and value, or nothing at
            // the end. The key must stay unchanged in between, which is why ReadText converts a
            // copy of a number.
            while (lua_next(host.L, at) != 0)
            {
                host.ChargeTransfer(ItemSize);
                int item = lua_gettop(host.L), key = item - 1;
                // Different Lua keys can become equal in C#, such as 1 and "1" read as text. The
                // indexer then keeps the later one, where Add would throw.
                items[LuaValue<TKey>.Read(host, ref key)] = LuaValue<TItem>.Read(host, ref item);
                // Removes the value only; the key stays for lua_next.
                lua_settop(host.L, -2);
            }
            at++;
            return (TMap)(object)items;
        }

        static void Push(LuaHost host, TMap map)
        {
            if (map is null)
            {
                lua_pushnil(host.L);
                return;
            }
            EnsureStack(host);
            lua_createtable(host.L, 0, 0);
            foreach ((TKey key, TItem item) in (IEnumerable<KeyValuePair<TKey, TItem>>)map)
            {
                LuaValue<TKey>.Push(host, key);
                LuaValue<TItem>.Push(host, item);
                // Takes key and value off the stack, so the table is on top again. A null item
                // leaves its key absent.
                lua_rawset(host.L, -3);
            }
        }
    }

    /// <summary>Makes room on the stack for nested tables: a call from a script starts with room for only twenty values.</summary>
    private static void EnsureStack(LuaHost host)
    {
        // Every open table stays on the stack, so its height also limits the recursion. A list of
        // objects that contains itself ends here with an exception instead of exhausting the stack
        // of C#.
        if (lua_gettop(host.L) > MaxNesting || lua_checkstack(host.L, 20) == 0)
            throw new LuaException("the tables lie too deep in each other");
    }

    private const int MaxNesting = 1000;

    /// <summary>Approximate size of an item in bytes.</summary>
    private const int ItemSize = 16;
}
