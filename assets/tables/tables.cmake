# The shipped tables, made from tables/ and texts/.
file(GLOB TABLE_SOURCES CONFIGURE_DEPENDS tables/*.json texts/*.tsv texts/translations/*.tsv)
set(TABLE_FOLDER ${CMAKE_BINARY_DIR}/assets/tables)
add_custom_command(OUTPUT ${TABLE_FOLDER}/Text COMMAND tables pack ${TABLE_FOLDER} DEPENDS tables ${TABLE_SOURCES}
                   COMMENT "Packing the tables")
add_custom_target(packed_tables DEPENDS ${TABLE_FOLDER}/Text)
add_dependencies(assets packed_tables)
