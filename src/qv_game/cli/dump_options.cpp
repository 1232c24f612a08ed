#include "qv_game/cli/options.hpp"

namespace qv_game::cli {

std::vector<Option> dump_options() {
    return {
        {"dump_schedule",
         "ФАЙЛ",
         text(&Args::dump_schedule),
         "Для --shot без окна: в конце прогона записать в ФАЙЛ расписания PreStartup, Startup, PostStartup, PreUpdate, "
         "RunFixedMainLoop, FixedUpdate, Update, PostUpdate и Last — порядок систем, их наборы и пары систем, которые "
         "конфликтуют по доступу и не упорядочены между собой, с тем, на чём конфликтуют; имена без путей модулей. Для "
         "сверки двух сборок: так видна переставленная система, даже если кадр её не показал",
         "",
         {"shot"},
         {"window"}},
        {"dump_entities",
         "ФАЙЛ",
         text(&Args::dump_entities),
         "Для --shot без окна: в конце прогона записать в ФАЙЛ сущности основного мира в порядке создания (такт "
         "создания, "
         "затем номер) с наборами их компонентов: сводка наборов, наборы по кадрам создания, порядок и номера "
         "сущностей. "
         "Для сверки двух сборок",
         "",
         {"shot"},
         {"window"}},
        {"serial_update",
         "",
         flag(&Args::serial_update),
         "Для --shot: системы расписания Update идут одна за другой в одном потоке, а не параллельно",
         "",
         {"shot"}},
    };
}

}  // namespace qv_game::cli
