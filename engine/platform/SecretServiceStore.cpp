#include "engine/platform/SecretServiceStore.h"

#include <libsecret/secret.h>
#include <memory>

namespace engine {

namespace {

constexpr int CALL_TIMEOUT = 5000; // milliseconds; the program's start waits for these calls

using Kind = SecretServiceStore::Kind;

const SecretSchema* schemaOf(Kind kind) {
    static const SecretSchema* const setting =
        secret_schema_new("brindlemar.Setting", SECRET_SCHEMA_NONE, "key", SECRET_SCHEMA_ATTRIBUTE_STRING, nullptr);
    static const SecretSchema* const keychainItem =
        secret_schema_new("brindlemar.KeychainItem", SECRET_SCHEMA_NONE, "service", SECRET_SCHEMA_ATTRIBUTE_STRING,
                          "account", SECRET_SCHEMA_ATTRIBUTE_STRING, nullptr);
    return kind == Kind::SETTING ? setting : keychainItem;
}

/// Refuses every prompt, so that no call can end up waiting for the user.
GVariant* refusePrompt(::SecretService*, SecretPrompt*, GCancellable*, const GVariantType*, GError** error) {
    g_set_error_literal(error, SECRET_ERROR, SECRET_ERROR_IS_LOCKED, "The keyring wants to ask the user");
    return nullptr;
}

GType promptlessServiceType() {
    static const GType type = g_type_register_static_simple(
        SECRET_TYPE_SERVICE, "BrindlemarSecretService", sizeof(SecretServiceClass),
        [](gpointer type, gpointer) { static_cast<SecretServiceClass*>(type)->prompt_sync = refusePrompt; },
        sizeof(::SecretService), nullptr, GTypeFlags(0));
    return type;
}

struct Release {
    void operator()(GHashTable* table) const { g_hash_table_unref(table); }
    void operator()(SecretValue* value) const { secret_value_unref(value); }
    void operator()(::SecretService* service) const { g_object_unref(service); }
    void operator()(SecretCollection* collection) const { g_object_unref(collection); }
    void operator()(SecretItem* item) const { g_object_unref(item); }
    void operator()(GList* objects) const { g_list_free_full(objects, g_object_unref); }
};
template <typename T>
using Handle = std::unique_ptr<T, Release>;

/// The default keyring, open for one operation, so that the service may end or be restarted in between.
class Keyring {
public:
    explicit Keyring(Kind kind) : m_schema(schemaOf(kind)) {
        m_service.reset(
            secret_service_open_sync(promptlessServiceType(), nullptr, SECRET_SERVICE_OPEN_SESSION, nullptr, nullptr));
        if (!m_service)
            return;
        g_dbus_proxy_set_default_timeout(G_DBUS_PROXY(m_service.get()), CALL_TIMEOUT);
        m_collection.reset(secret_collection_for_alias_sync(m_service.get(), SECRET_COLLECTION_DEFAULT,
                                                            SECRET_COLLECTION_NONE, nullptr, nullptr));
        if (m_collection)
            g_dbus_proxy_set_default_timeout(G_DBUS_PROXY(m_collection.get()), CALL_TIMEOUT);
    }

    bool isUsable() const { return m_collection && !secret_collection_get_locked(m_collection.get()); }

    bool find(GHashTable* attributes, SecretSearchFlags flags, Handle<GList>& items) const {
        GError* error = nullptr;
        items.reset(secret_collection_search_sync(m_collection.get(), m_schema, attributes, flags, nullptr, &error));
        const bool found = !error;
        g_clear_error(&error);
        return found;
    }

    SecretCollection* collection() const { return m_collection.get(); }
    const SecretSchema* schema() const { return m_schema; }

private:
    const SecretSchema* m_schema;
    Handle<::SecretService> m_service;
    Handle<SecretCollection> m_collection;
};

/// The key stands in every attribute that the schema has.
Handle<GHashTable> attributesOf(Kind kind, const std::string& key) {
    const SecretSchema* schema = schemaOf(kind);
    return Handle<GHashTable>(kind == Kind::SETTING ? secret_attributes_build(schema, "key", key.c_str(), nullptr)
                                                    : secret_attributes_build(schema, "service", key.c_str(), "account",
                                                                              key.c_str(), nullptr));
}

} // namespace

bool SecretServiceStore::load(Secrets& secrets) {
    const Keyring keyring(m_kind);
    const Handle<GHashTable> any(secret_attributes_build(keyring.schema(), nullptr));
    Handle<GList> items;
    if (!keyring.isUsable() ||
        !keyring.find(any.get(), SecretSearchFlags(SECRET_SEARCH_ALL | SECRET_SEARCH_LOAD_SECRETS), items))
        return false;
    const char* const keyAttribute = keyring.schema()->attributes[0].name;
    for (const GList* link = items.get(); link; link = link->next) {
        auto* item = static_cast<SecretItem*>(link->data);
        const Handle<GHashTable> attributes(secret_item_get_attributes(item));
        const Handle<SecretValue> value(secret_item_get_secret(item));
        const auto* key = static_cast<const char*>(g_hash_table_lookup(attributes.get(), keyAttribute));
        if (key && value) {
            gsize length = 0;
            const char* bytes = secret_value_get(value.get(), &length);
            secrets.insert_or_assign(key, std::string(bytes, length));
        }
    }
    return true;
}

bool SecretServiceStore::store(const std::string& key, const std::string& secret) {
    const Keyring keyring(m_kind);
    if (!keyring.isUsable())
        return false;
    const std::string label = "Brindlemar: " + key;
    const Handle<SecretValue> value(secret_value_new(secret.data(), static_cast<gssize>(secret.size()), "text/plain"));
    const Handle<SecretItem> item(secret_item_create_sync(keyring.collection(), keyring.schema(),
                                                          attributesOf(m_kind, key).get(), label.c_str(), value.get(),
                                                          SECRET_ITEM_CREATE_REPLACE, nullptr, nullptr));
    return item != nullptr;
}

bool SecretServiceStore::remove(const std::string& key) {
    const Keyring keyring(m_kind);
    Handle<GList> items;
    if (!keyring.isUsable() || !keyring.find(attributesOf(m_kind, key).get(), SECRET_SEARCH_ALL, items))
        return false;
    bool removed = true;
    for (const GList* link = items.get(); link; link = link->next)
        removed = secret_item_delete_sync(static_cast<SecretItem*>(link->data), nullptr, nullptr) && removed;
    return removed;
}

} // namespace engine
